import { computed, type Ref } from 'vue'
import { deleteAlbumRelate, relateAlbum, type MediaRow } from '@/api/goods'
import type { Id } from '@/api/replies'
import { yesTo } from '@/core/base/backend/answer'
import { isSameId } from '@/core/base/ids'
import { showText, whileBusy } from '@/core/base/messages'
import { isGiven } from '@/core/base/money'
import { getListPictureUrl } from '@/core/base/pictures'
import { useArrivalNotice } from '@/widgets/arrivals'
import type { StoredPicture } from '@/widgets/images/uploadPolicy'
import type { StylePicture } from './styleRecord'

export const MOST_PICTURES = 9

const keyOf = ({ imgId, id }: StylePicture) => imgId ?? id
const isSame = (one: StylePicture, other: StylePicture) => isSameId(keyOf(one), keyOf(other))

/** The pictures of a style. Those of saved goods are theirs, and no longer theirs, as soon as they are tapped. */
export function usePictures(
  pictures: Ref<StylePicture[]>,
  goodsId: () => Id | undefined,
  /** Another one is to be the main picture of saved goods; whoever can't have it so takes that back. */
  mainChanged: (picture: StylePicture, takeBack: () => void) => void
) {
  const noteArrival = useArrivalNotice()
  /** Pictures that are on their way to the goods. */
  const links = new Map<unknown, Promise<void>>()

  async function link(picture: StylePicture) {
    const reply = await yesTo(relateAlbum({ goodsId: goodsId()!, imgId: picture.imgId! }), '商品关联图片失败')
    if (reply) picture.id = reply.object?.id
  }

  function add(added: StylePicture) {
    pictures.value.push(added)
    const picture = pictures.value.find((one) => isSame(one, added))!
    if (goodsId() === undefined || isGiven(picture.id)) return
    const linking = link(picture)
    links.set(picture.imgId, linking)
    noteArrival(linking)
  }

  /** False when the backend hasn't let it go. */
  async function remove(picture: StylePicture) {
    await whileBusy('', async () => links.get(picture.imgId))
    if (goodsId() !== undefined && isGiven(picture.id)) {
      const removing = whileBusy('', () => deleteAlbumRelate({ albumId: picture.id! }))
      const isGone = await yesTo(removing, '', () => showText('取消失败，请重试'))
      if (!isGone) return false
    }
    pictures.value = pictures.value.filter((one) => !isSame(one, picture))
    return true
  }

  function markMain(picture: StylePicture) {
    for (const one of pictures.value) one.type = isSame(one, picture) ? 1 : 0
  }
  function setMain(picture: StylePicture) {
    const before = pictures.value.find(({ type }) => type === 1)
    markMain(picture)
    if (goodsId() !== undefined) mainChanged(picture, () => before && markMain(before))
  }
  /** As long as there are pictures, one of them is the main one. */
  function keepMain() {
    const [first] = pictures.value
    if (first && !pictures.value.some(({ type }) => type === 1)) setMain(first)
  }

  const fromLibrary = (row: Partial<MediaRow>): StylePicture => {
    const imgUrl = row.imgUrl || row.titleImgUrl || row.url
    return { imgId: row.sourceId, imgUrl, zipUrl: getListPictureUrl(imgUrl) }
  }
  const chosen = (row: Partial<MediaRow>) => pictures.value.find((one) => isSame(one, { imgId: row.sourceId }))
  async function toggle(row: Partial<MediaRow>) {
    const picture = chosen(row)
    if (picture) await remove(picture)
    else if (pictures.value.length >= MOST_PICTURES) showText(`最多只能选择${MOST_PICTURES}张图`)
    else add(fromLibrary(row))
  }
  const addStored = ({ id, url, goodsAlbumId }: StoredPicture) =>
    add({ imgId: id, id: goodsAlbumId, imgUrl: url, zipUrl: getListPictureUrl(url) })

  return {
    room: computed(() => MOST_PICTURES - pictures.value.length),
    isChosen: (row: Partial<MediaRow>) => Boolean(chosen(row)),
    toggle,
    addStored,
    remove,
    setMain,
    keepMain
  }
}
export type Pictures = ReturnType<typeof usePictures>
