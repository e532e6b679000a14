import { expect, test } from 'vitest'
import { bannersAt } from './useBanners'

const now = new Date('2024-03-05T12:00:00').getTime()
const banner = { imageUrl: '/a.png', activityName: '', activityUrl: '' }
const past = '2024-03-05 11:59:59'
const future = '2024-03-05 12:00:01'

test.each([
  [
    [{}, {}],
    [0, 1]
  ],
  [[{ validityEndTime: past }, { validityEndTime: future }], [1]],
  [[{ validityBeginTime: future }, null, { validityBeginTime: past }], [2]],
  [
    [
      { validityBeginTime: past, validityEndTime: future },
      { validityBeginTime: past, validityEndTime: past }
    ],
    [0]
  ],
  // None of them runs: the app's own.
  [[{ validityBeginTime: future, validityEndTime: future }], [1, 2]],
  [undefined, [1, 2]]
])('of %j now run %j', (bannerList, ids) => {
  const banners = bannerList?.map((times) => times && { ...banner, ...times })
  expect(bannersAt(now, banners).map(({ id }) => id)).toEqual(ids)
})
