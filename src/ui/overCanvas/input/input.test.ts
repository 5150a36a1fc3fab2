/*
 * Checks the helper functions behind the fields at the cursor without a real page. Places and
 * paths are compared as plain numbers and strings, while the theme and keyboard cases make do with
 * a bare object and a plain event target. The sweep over many segments ties the two placing
 * functions together, as the length field has to avoid the place that the angle field takes.
 */
import { expect, test, vi } from 'vitest'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import { arcPath } from './angleLengthElement.ts'
import { firstSentence } from './dynamicInputBox.ts'
import { adjustPosition, placeOfAngle, placeOfLength } from './fieldPlaces.ts'
import { isLightColor, setThemeMode } from './themeMode.ts'
import { swallowEnterBehind } from './typingKeys.ts'

// A point inside a number such as 2.5 ends no sentence, the Chinese full stop does, and the empty
// brackets are dropped.
test.each([
  ['Place the stairs. Shift turns them. []', 'Place the stairs.'],
  ['Specify a floor 2.5 m up or []', 'Specify a floor 2.5 m up'],
  ['指定插入点或[]', '指定插入点'],
  ['指定位置。按 Shift 旋转', '指定位置。'],
])('of "%s" the pointer needs "%s"', (message, expected) => {
  expect(firstSentence(message)).toBe(expected)
})

test('fields stay inside the canvas', () => {
  const size = { x: 800, y: 600 }
  expect(adjustPosition({ x: 100, y: 100 }, size)).toEqual({ x: 100, y: 100 })
  // -5 lies left of the margin of 16 and becomes 16; 700 + 22 passes 584, so y becomes 562.
  expect(adjustPosition({ x: -5, y: 700 }, size)).toEqual({ x: 16, y: 600 - 16 - 22 })
})

test.each([
  { of: 'to a segment above the axis', target: { x: 100, y: 50 }, isIncluded: false, arc: '0 0 100.0 50.0' },
  { of: 'to one below it, the short way', target: { x: 100, y: 150 }, isIncluded: true, arc: '0 1 100.0 150.0' },
  { of: 'all the way round', target: { x: 100, y: 150 }, isIncluded: false, arc: '1 0 100.0 150.0' },
])('the angle is drawn $of', ({ target: targetPoint, isIncluded, arc }) => {
  // The radius is 50, from the origin to pointA. With y pointing down, sweep 1 runs clockwise on
  // the screen, so (100, 150) is a quarter turn with it and three quarters without.
  const angle = { originPoint: { x: 100, y: 100 }, pointA: { x: 150, y: 100 }, targetPoint, isIncluded }
  expect(arcPath(angle)).toBe(`M100.0 100.0L150.0 100.0A50.0 50.0 0 ${arc}`)
})

test('a background is light or dark by its brightness; an unknown colour changes nothing', () => {
  expect([isLightColor('#ffffff'), isLightColor('rgb(128, 128, 128)'), isLightColor('#7f7f7f')]).toEqual([
    true,
    true,
    false,
  ])
  // "#fff" has three digits and is refused before the element is touched, so an empty object will
  // do.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  setThemeMode({} as HTMLElement, '#fff')
  expect(log).toHaveBeenCalledWith('Failed to set theme mode:', expect.any(Error))
  log.mockRestore()
})

test('the fields cover neither the prompt nor the command line nor each other, wherever the segment lies', () => {
  const size = { x: 1280, y: 730 }
  const bar = { minX: 320, minY: 700, maxX: 960, maxY: 730 }
  // Has the size of FIELD in fieldPlaces.ts and must change with it.
  const field = ({ x, y }: { x: number; y: number }) => ({ minX: x, minY: y, maxX: x + 72, maxY: y + 22 })
  const covered: string[] = []
  for (const end of [
    { x: 640, y: 350, above: false },
    { x: 4, y: 350, above: false },
    { x: 640, y: 4, above: false },
    { x: 640, y: 696, above: true },
    { x: 4, y: 720, above: true },
  ]) {
    // Follows updateDynamicPos for a prompt 40 high: above the pointer it starts at y - 46 - 40 +
    // 10, which is y - 76.
    const top = end.above ? end.y - 76 : end.y + 10
    const prompt = { minX: end.x + 10, minY: top, maxX: end.x + 310, maxY: top + 40 }
    for (let angle = 0; angle < 360; angle += 15) {
      // 5 is shorter than a field is high, where the direction of the segment no longer counts;
      // 900 puts the start outside the canvas.
      for (const length of [5, 40, 95, 300, 900]) {
        const turn = (angle * Math.PI) / 180
        const start = { x: end.x + length * Math.cos(turn), y: end.y + length * Math.sin(turn) }
        const lengthBox = field(placeOfLength(start, end, [prompt, bar], size))
        const angleBox = field(placeOfAngle(end, [prompt, bar], size))
        const pairs = [prompt, bar].flatMap((box) => [
          [box, lengthBox],
          [box, angleBox],
        ])
        const meets = [...pairs, [lengthBox, angleBox]].some(([a, b]) => boxesMeet(a, b))
        // Collected instead of asserted here, so that a failure lists each bad case.
        if (meets) covered.push(`${end.x},${end.y}: ${angle}° ${length}`)
      }
    }
  }
  expect(covered).toEqual([])
})

test.each([
  { of: 'right behind them', events: ['Enter', 'Enter'], heard: ['Enter'] },
  { of: 'behind a further letter', events: ['x', 'Enter'], heard: ['x', 'Enter'] },
  { of: 'behind a click', events: ['click', 'Enter'], heard: ['Enter'] },
  { of: 'after a while', wait: 2000, events: ['Enter'], heard: ['Enter'] },
])('letters that a command took at once keep an Enter from the next question: one $of', ({ wait, events, heard }) => {
  // The clock must be faked before swallowEnterBehind notes its starting time.
  vi.useFakeTimers()
  const page = new EventTarget()
  const keys: string[] = []
  swallowEnterBehind(page as Document)
  if (wait) vi.advanceTimersByTime(wait)
  for (const key of events) {
    // Without cancelable, preventDefault would leave no trace and a swallowed Enter would count as
    // heard.
    const event = Object.assign(new Event(key === 'click' ? 'pointerdown' : 'keydown', { cancelable: true }), { key })
    page.dispatchEvent(event)
    if (key !== 'click' && !event.defaultPrevented) keys.push(key)
  }
  vi.useRealTimers()
  expect(keys).toEqual(heard)
})
