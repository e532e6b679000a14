import { expect, test } from 'vitest'
import { getListPictureUrl, isOnPictureService, pictureAddress } from './pictures'
import { ServerConfig } from './serverConfig'

ServerConfig.cdnServer = 'https://files.shop.test'
ServerConfig.imgServer = 'https://small.shop.test'
const THUMB = 'https://thumb.pictures.invalid/a.jpg'
const CONTENT = 'https://content.pictures.invalid/a.jpg'

test.each<[Parameters<typeof getListPictureUrl>, string | null]>([
  [[''], null],
  [[undefined], null],
  [[THUMB], 'https://small.shop.test/a.jpg@!pic320wh'],
  [[CONTENT, true], 'https://files.shop.test/a.jpg@!albumlarge'],
  [[CONTENT, true, 200], 'https://files.shop.test/a.jpg@!albumlarge'],
  [[CONTENT, false, 200], 'https://files.shop.test/a.jpg?x-oss-process=image/resize,h_200'],
  [[`${THUMB}@!small`], 'https://small.shop.test/a.jpg@!small'],
  [['https://video.pictures.invalid/a.mp4'], 'https://video.pictures.invalid/a.mp4'],
  [['/sandbox/pictures/tee.svg', true], '/sandbox/pictures/tee.svg']
])('%j is shown from %s', (given, shown) => expect(getListPictureUrl(...given)).toBe(shown))

test.each([
  [THUMB, true],
  ['https://FILES.shop.test/a.heic', true],
  ['https://cdn.eu.pictures.invalid/a.heic', true],
  ['http://thumb.pictures.invalid/a.jpg', false],
  ['https://cdn.pictures.invalid.elsewhere.test/a.heic', false],
  ['https://elsewhere.test/a.heic', false]
])('%s on the picture service: %s', (address, belongs) => expect(isOnPictureService(address)).toBe(belongs))

test.each([
  ['/admin/logout.ac', false],
  ['https://pictures.shop.test/admin/logout.AC?x=a.jpg#b.png', false],
  ['logout%2Eac', false],
  ['/admin/logout.ac;jsessionid=1/', false],
  ['https://pictures.shop.ac', true],
  ['/100%.ac.jpg', true],
  ['/a.jpg?from=/admin/logout.ac', true],
  ['data:image/png;base64,AAAA.ac', true]
])('%s is a picture: %s', (address, isOne) => {
  expect([pictureAddress(address), getListPictureUrl(address)]).toEqual(isOne ? [address, address] : [undefined, null])
})
