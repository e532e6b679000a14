import { computed, ref, shallowRef } from 'vue'
import { getTscTemplates, type LabelTemplate } from '@/api/printing'
import { getUserConfig } from '@/api/session'
import { Constants } from '@/core/base/constants'
import { latest } from '@/core/base/latest'
import { recordsIn } from '@/core/base/records'
import { fromJson } from '@/core/base/text'
import { parseLayout, withPresentNames } from '@/core/trade/labels/canvas'
import type { GoodsAttribute, LabelLayout } from '@/core/trade/labels/template'

/** A template as the list shows it. */
export interface ListedTemplate extends LabelTemplate {
  /** None where it can't be read. */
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

// What fails has been told by its request; what was shown stays.
const ignore = () => {}

/** The company's label templates and the basic one. Each part comes by itself: what fails leaves the others alone. */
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
    const { statusCode, object } = await getTscTemplates({ orderType: Constants.PrintType.printLabelForCustom })
    if (statusCode === 1 && object && isNewest()) stored.value = recordsIn(object)
  }

  const newestConfig = latest()
  function getUserPrintLabelConfig() {
    const isNewest = newestConfig()
    const basic = getUserConfig('labelPrintSetting').then(({ statusCode, object }) => {
      if (!isNewest()) return
      const setting = statusCode === 1 && fromJson<{ printObj?: BasicTemplate }>(object?.configValue)
      if (setting) basicTemplate.value = setting.printObj ?? {}
      basicSize.value = setting ? sizeOf(setting.printObj ?? {}) : SIZES.normal
    })
    const choice = getUserConfig('barcodePrintType').then(({ object }) => {
      if (isNewest()) isUseDefault.value = String(object?.configValue) !== '2'
    })
    basic.catch(ignore)
    choice.catch(ignore)
  }

  function getList() {
    getTemplates().catch(ignore)
    getUserPrintLabelConfig()
  }

  return { customTemplateList, basicTemplate, basicSize, isUseDefault, getList, getUserPrintLabelConfig }
}
