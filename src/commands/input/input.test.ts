import { expect, test, vi } from 'vitest'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import { arcPath } from './angleLengthElement.ts'
import { adjustPosition, placeOfAngle, placeOfLength } from './fieldPlaces.ts'
import { HotKeySetting } from './hotKeySetting.ts'
import { InputLocks } from './locks.ts'
import { isPos, parseInput } from './parse.ts'
import { isLightColor, setThemeMode } from './themeMode.ts'

test.each([
  { typed: '3,4', expected: { type: 'point', value: { x: 3, y: 4 } } },
  { typed: ' 3，4 ', expected: { type: 'point', value: { x: 3, y: 4 } } },
  { typed: '@2*3,-1', expected: { type: 'point', value: { x: 6, y: -1 }, coordinate: 'relative' } },
  { typed: '#3,4', expected: { type: 'point', value: { x: 3, y: 4 }, coordinate: 'absolute' } },
  { typed: '1200/4', expected: { type: 'number', value: 300 } },
  { typed: '<45', expected: { type: 'angle', value: 45 } },
  { typed: '30°', expected: { type: 'angle', value: 30 } },
  // Words that a calculation would take for numbers.
  { typed: 'e', expected: { type: 'text', value: 'e' } },
  { typed: '3,a', expected: { type: 'text', value: '3,a' } },
  { typed: '1/0', expected: { type: 'text', value: '1/0' } },
])('"$typed" is $expected.type', ({ typed, expected }) => {
  expect(parseInput(typed)).toEqual(expected)
})

test('lengths and angles are read in the units of the drawing', () => {
  expect(parseInput(`2'-6"`, { linearUnits: 3 })).toEqual({ type: 'number', value: 30 })
  // Clockwise from the top: 90 is to the right.
  const { value } = parseInput('<90', { angleDir: 1, angleBase: 90 }) as { value: number }
  expect(value).toBeCloseTo(0)
})

test.each([
  ['3,4', true],
  ['3，4', true],
  ['3,4,5', true],
  ['3,a', false],
  ['3,', false],
  ['', false],
])('"%s" is a pair of coordinates: %s', (text, expected) => {
  expect(isPos(text)).toBe(expected)
})

test('the first lock decides where the pointer counts; typed length and angle work together', () => {
  const locks = new InputLocks()
  const start = { x: 10, y: 10 }
  const pointer = { x: 10, y: 50 }
  const at = (p: { x: number; y: number }) => [p.x, p.y].map(Math.round)
  expect(at(locks.bend(start, pointer))).toEqual([10, 50])
  locks.length = 100
  expect(at(locks.bend(start, pointer))).toEqual([10, 110])
  locks.angle = 0
  expect(at(locks.getEndPos(start, pointer))).toEqual([50, 10])
  expect(at(locks.bend(start, pointer))).toEqual([110, 10])
  locks.position = { x: 1, y: 2 }
  expect(at(locks.bend(start, pointer))).toEqual([1, 2])
})

test('commands are found by short name, full name and the name in the user’s language', () => {
  const keys = new HotKeySetting()
  const entry = (defaultKey: string, defaultKeyFullName: string, displayName: string) =>
    keys.register({ defaultKey: [defaultKey], defaultKeyFullName, displayName, commandName: displayName, handle() {} })
  entry('l', 'Line', 'Отрезок')
  entry('li', 'List', 'Список')
  entry('no good', 'has blanks', 'x')
  expect(['L', 'line', 'отрезок', 'li', 'lis', ''].map((text) => keys.find(text)?.defaultKeyFullName)).toEqual([
    'LINE',
    'LINE',
    'LINE',
    'LIST',
    undefined,
    undefined,
  ])
})

test('fields stay inside the canvas', () => {
  const size = { x: 800, y: 600 }
  expect(adjustPosition({ x: 100, y: 100 }, size)).toEqual({ x: 100, y: 100 })
  expect(adjustPosition({ x: -5, y: 700 }, size)).toEqual({ x: 16, y: 600 - 16 - 22 })
})

test.each([
  { of: 'to a segment above the axis', target: { x: 100, y: 50 }, isIncluded: false, arc: '0 0 100.0 50.0' },
  { of: 'to one below it, the short way', target: { x: 100, y: 150 }, isIncluded: true, arc: '0 1 100.0 150.0' },
  { of: 'all the way round', target: { x: 100, y: 150 }, isIncluded: false, arc: '1 0 100.0 150.0' },
])('the angle is drawn $of', ({ target: targetPoint, isIncluded, arc }) => {
  const angle = { originPoint: { x: 100, y: 100 }, pointA: { x: 150, y: 100 }, targetPoint, isIncluded }
  expect(arcPath(angle)).toBe(`M100.0 100.0L150.0 100.0A50.0 50.0 0 ${arc}`)
})

test('a background is light or dark by its brightness; an unknown colour changes nothing', () => {
  expect([isLightColor('#ffffff'), isLightColor('rgb(128, 128, 128)'), isLightColor('#7f7f7f')]).toEqual([
    true,
    true,
    false,
  ])
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  setThemeMode({} as HTMLElement, '#fff')
  expect(log).toHaveBeenCalledWith('Failed to set theme mode:', expect.any(Error))
  log.mockRestore()
})

test('the fields cover neither the prompt nor the command line nor each other, wherever the segment lies', () => {
  const size = { x: 1280, y: 730 }
  const bar = { minX: 320, minY: 700, maxX: 960, maxY: 730 }
  const field = ({ x, y }: { x: number; y: number }) => ({ minX: x, minY: y, maxX: x + 72, maxY: y + 22 })
  const covered: string[] = []
  for (const end of [
    { x: 640, y: 350, above: false },
    { x: 4, y: 350, above: false },
    { x: 640, y: 4, above: false },
    { x: 640, y: 696, above: true },
    { x: 4, y: 720, above: true },
  ]) {
    const top = end.above ? end.y - 76 : end.y + 10
    const prompt = { minX: end.x + 10, minY: top, maxX: end.x + 310, maxY: top + 40 }
    for (let angle = 0; angle < 360; angle += 15) {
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
        if (meets) covered.push(`${end.x},${end.y}: ${angle}° ${length}`)
      }
    }
  }
  expect(covered).toEqual([])
})
