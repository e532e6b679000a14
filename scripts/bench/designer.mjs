// What it takes to drag one element of a label that has a hundred.
import { openTill } from './till.mjs'

const STEPS = 100

const element = (_, index) => ({
  id: index,
  x: (index % 10) * 10,
  y: Math.floor(index / 10) * 10,
  rotation: 'ROTATION_0',
  ...(index % 4
    ? { labelName: 'text', width: 9, height: 4, paramList: [{ text: '货号', param: 'goodsSn' }] }
    : { labelName: 'barcode', width: 12, height: 4, codeType: 'EAN13', readabel: 'EANBEL', param: 'barCode' })
})
const template = {
  name: '一百个组件',
  orderType: 203,
  jsonContent: JSON.stringify({
    document: { width: 100, height: 100 },
    printObj: { times: 1 },
    content: Array.from({ length: 100 }, element)
  })
}

export async function measure(world) {
  const { page, watch } = await openTill(world)
  await page.request.post('/cloudprint/cmd/is/saveTscTemplate.ac', { data: template })
  await page.goto('/#/setting/printSetting?isFromGoodsList=true')
  await page.getByText(template.name).click()
  await page.getByRole('button', { name: '编辑' }).click()

  const { x, y } = await page.locator('[data-no-touch-simulate] > :first-child').boundingBox()
  async function moveTo(step) {
    await page.mouse.move(x + 10 + step * 4, y + 5 + step * 2)
    // Several steps would otherwise be drawn as one.
    await page.evaluate(() => new Promise(requestAnimationFrame))
  }
  await moveTo(0)
  await page.mouse.down()
  await moveTo(2)
  const worked = await watch()
  for (let step = 3; step < STEPS + 3; step++) await moveTo(step)
  const time = (await worked()) / STEPS
  await page.close()
  return [['One step of dragging among 100 elements of a label', time, 'wanted: under 17 ms']]
}
