import { computed, ref, shallowRef } from 'vue'
import { getTscTemplates, type LabelTemplate } from '@/api/printing'
import { getUserConfig } from '@/api/session'
import { tellMissing } from '@/core/base/backend/answer'
import { recordsIn } from '@/core/base/backend/records'
import { accepted } from '@/core/base/backend/reply'
import { Constants } from '@/core/base/constants'
import { latest } from '@/core/base/latest'
import { fromJson } from '@/core/base/text'
import { parseLayout, withPresentNames } from '@/core/trade/labels/canvas'
import type { GoodsAttribute, LabelLayout } from '@/core/trade/labels/template'

/** A template as the list shows it. */
export interface ListedTemplate extends LabelTemplate {
  /** None where the template can't be read. */
  objectContent?: LabelLayout
  isInUse?: boolean
}

/** The basic template as far as the list needs it. */
export interface BasicTemplate {
  orderType?: undefined
  labelType?: 'normal' | 'cloth' | 'diy'
  width?: number | string
  height?: number | string
}
const SIZES = { normal: [40, 30], cloth: [40, 50] } as const
const sizeOf = ({ labelType, width = 0, height = 0 }: BasicTemplate) =>
  (labelType && labelType !== 'diy' && SIZES[labelType]) || [width, height]

/** The company's label templates and the basic one. Each part comes by itself: what fails stays as it was. */
export function useLabelTemplates(attributes: () => GoodsAttribute[] | undefined) {
  const stored = shallowRef<LabelTemplate[]>([])
  const basicTemplate = shallowRef<BasicTemplate>({})
  const basicSize = shallowRef<readonly [width: number | string, height: number | string]>([0, 0])
  const isUseDefault = ref(false)

  const customTemplateList = computed(() =>
    stored.value.map((template): ListedTemplate => {
      const layout = parseLayout(template.jsonContent)
      return {
        ...template,
        objectContent: layout && withPresentNames(layout, attributes()),
        isInUse: !isUseDefault.value && Boolean(template.defaultTemplate)
      }
    })
  )

  const newestList = latest()
  async function getTemplates() {
    const isNewest = newestList()
    const { object } = accepted(await getTscTemplates({ orderType: Constants.PrintType.printLabelForCustom }))
    if (object && isNewest()) stored.value = recordsIn(object)
  }

  const newestConfig = latest()
  function getUserPrintLabelConfig() {
    const isNewest = newestConfig()
    const basic = getUserConfig('labelPrintSetting').then((reply) => {
      const { object } = accepted(reply)
      if (!isNewest()) return
      const setting = fromJson<{ printObj?: BasicTemplate }>(object?.configValue)
      if (setting) basicTemplate.value = setting.printObj ?? {}
      basicSize.value = setting ? sizeOf(setting.printObj ?? {}) : SIZES.normal
    })
    const choice = getUserConfig('barcodePrintType').then((reply) => {
      const { object } = accepted(reply)
      if (isNewest()) isUseDefault.value = String(object?.configValue) !== '2'
    })
    // What is known stays.
    Promise.all([basic, choice]).catch((failure: unknown) => tellMissing('标签打印设置', failure))
  }

  function getList() {
    getTemplates().catch((failure: unknown) => tellMissing('标签模板', failure))
    getUserPrintLabelConfig()
  }

  return { customTemplateList, basicTemplate, basicSize, isUseDefault, getList, getUserPrintLabelConfig }
}
