import type { LabelTemplate } from '@/api/printing'
import { Constants } from '@/core/base/constants'
import { parseLayout } from '@/core/trade/labels/canvas'
import type { LabelLayout } from '@/core/trade/labels/template'

const NEW = {
  name: '自定义标签模板',
  labelWidth: 40,
  labelHeight: 30,
  gap: 3,
  blineHeight: 3,
  count: 1 as number | string,
  paperType: 'GAP',
  printType: 'times'
}
export type TemplateForm = typeof NEW

/** What can be said of a template before anything is drawn on it. */
export function formOf(template?: LabelTemplate): TemplateForm {
  const layout = parseLayout(template?.jsonContent)
  if (!template || !layout) return { ...NEW, name: template?.name ?? NEW.name }
  const { width, height, gap, bLine, paperType } = layout.document
  return {
    name: template.name,
    labelWidth: width,
    labelHeight: height,
    gap,
    blineHeight: bLine,
    count: layout.printObj?.times ?? '',
    paperType: paperType === 'bline' ? 'BLINE' : 'GAP',
    printType: layout.printObj?.printAsCurrentNum ? 'printAsCurrentNum' : 'times'
  }
}

export function faultOf({ name, printType, count }: TemplateForm) {
  if (!name.trim()) return '模板名称不能为空'
  if (name.trim().length > 20) return '模板名称不能超过20个字符'
  if (printType === 'times' && count === '') return '打印份数不能为空'
  return undefined
}

/** The template with what the form says; what is drawn on it stays. */
export function templateOf(form: TemplateForm, before?: LabelTemplate): LabelTemplate {
  const layout: LabelLayout = {
    document: {
      command: 'tsc',
      width: form.labelWidth,
      height: form.labelHeight,
      copiesType: 1,
      paperType: form.paperType === 'BLINE' ? 'bline' : 'gap',
      gap: form.gap,
      bLine: form.blineHeight,
      tear: 1,
      direction: '1:0'
    },
    printObj: { times: form.count, printAsCurrentNum: form.printType === 'printAsCurrentNum' },
    content: parseLayout(before?.jsonContent)?.content ?? []
  }
  return {
    ...(before?.id && { id: before.id }),
    name: form.name,
    orderType: Constants.PrintType.printLabelForCustom,
    jsonContent: JSON.stringify(layout)
  }
}
