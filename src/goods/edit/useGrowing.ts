import { computed, ref } from 'vue'

/** Cards with fields are heavy: eighteen more with each look at the end of the list. For a <van-list>. */
export function useGrowing<T>(all: () => T[]) {
  const size = ref(0)
  const shown = computed(() => all().slice(0, size.value))
  const list = computed(() => ({
    loading: false,
    finished: size.value >= all().length,
    onLoad: () => void (size.value += 18)
  }))
  return { shown, list }
}
