import type { UserLoginInfo } from '@/api/session'
import { storagePersistAliLog } from '@/core/base/kept/database'
import { diskRecord, sizeOf } from './diskRecord'

/* Who is signed in, kept apart from the rest of the store: some screens read it from local storage themselves. */

const record = diskRecord('loginUserInfo', 'retail_loginUserInfo_in_idb')

/** What those screens need, for when the record itself has to go to the database. */
const stubOf = ({ userVO, comStoreVO }: UserLoginInfo) => ({
  userVO: userVO && { id: userVO.id, cid: userVO.cid, cellphone: userVO.cellphone, realName: userVO.realName },
  comStoreVO: comStoreVO && { id: comStoreVO.id }
})

export function persistLoginUserInfo(info: UserLoginInfo) {
  const versions = {
    full: JSON.stringify(info),
    /** The list of access rights is the longest part, and comes anew with the next sign-in. */
    slim: JSON.stringify({ ...info, accessResource: undefined })
  }
  const kept = record.write(versions, JSON.stringify(stubOf(info))) as keyof typeof versions | undefined
  if (kept)
    storagePersistAliLog({
      eventLabel: `loginUserInfo_ls_${kept}_ok`,
      phase: `ls_${kept}`,
      key: 'loginUserInfo',
      backend: 'localStorage',
      ...sizeOf(versions[kept])
    })
}

export const readLoginUserInfo = () => record.read<UserLoginInfo>()
export const forgetLoginUserInfo = record.forget
