import { confirmed, showAlert } from '../messages'

/** A new record, as its form and the draft hold it. */
interface NewRecord {
  /** The name or number that the record was sent under, whatever it has got since; nobody has answered. */
  sentAs?: string
}

/** New goods or members whose answer was lost may exist. */
export function noteUnanswered(record: NewRecord, sentAs: string, word: '商品' | '会员') {
  record.sentAs = sentAs
  showAlert(`没有收到保存结果，${word}可能已经新增。填写的内容已保留，请先在${word}列表中核对，再决定是否重新保存。`)
}

/** Nothing is sent again before somebody has looked for it. */
export async function isStillNew(record: NewRecord, known: (sentAs: string) => string, word: '商品' | '会员') {
  const { sentAs } = record
  const isNew =
    !sentAs ||
    (await confirmed({
      title: '上次保存没有收到结果',
      message: `${known(sentAs)}可能已经新增。请先在${word}列表中核对，确定没有新增再继续，以免重复。`,
      confirmButtonText: '没有新增，继续',
      cancelButtonText: '先去核对'
    }))
  if (isNew) delete record.sentAs
  return isNew
}
