import { expect, test } from 'vitest'
import { createApp, ref } from 'vue'
import type { StylePicture } from './styleRecord'
import { usePictures } from './usePictures'

test('a main picture that is refused gives its mark back', () => {
  const list = ref<StylePicture[]>([1, 2, 3].map((id) => ({ id, type: id === 1 ? 1 : 0 })))
  const mainIs = () => list.value.find(({ type }) => type === 1)?.id
  let refuse = () => {}
  const pictures = createApp({}).runWithContext(() =>
    usePictures(
      list,
      () => 7,
      (_picture, takeBack) => void (refuse = takeBack)
    )
  )
  pictures.setMain(list.value[2]!)
  expect(mainIs()).toBe(3)
  refuse()
  expect(mainIs()).toBe(1)
})
