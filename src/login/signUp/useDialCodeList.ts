import { computed, ref, watch } from 'vue'
import { dialCodes } from './dialCodes'

const ROWS = 20

/** The dial codes that match a search, some more with each page. */
export function useDialCodeList() {
  const page = ref(1)
  const searchInter = ref('')
  watch(searchInter, () => (page.value = 1))

  const found = computed(() =>
    dialCodes.filter(({ text }) => text.toUpperCase().includes(searchInter.value.toUpperCase()))
  )
  const interNationList = computed(() => found.value.slice(0, ROWS * page.value))
  const totalPage = computed(() => Math.ceil(found.value.length / ROWS))
  const nomoreNation = computed(() => page.value >= totalPage.value)

  return { page, searchInter, interNationList, totalPage, nomoreNation }
}
