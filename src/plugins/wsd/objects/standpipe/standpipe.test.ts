/*
 * Drives standpipes, their labels and the pipes around them through committed transactions in a
 * fake editor. `step` commits one batch, and `change`, `drawPipes` and `place` are built on it.
 * Tests alter an object in memory first and then pass it to `change`, whose commit carries the
 * effect over to linked objects. The tables at the end check the counting of numbers on its own.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf, deltaText } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbStandpipeDimension } from '#plugins/shared/standpipe/standpipeDimension.ts'
import labels from '#plugins/shared/standpipe/feature.ts'
import { increaseNumber, numberBehind } from '#plugins/shared/numbers.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import pipes from '../pipe/feature.ts'
import type { DbWaterPipe } from '../pipe/waterPipe.ts'
import feature from './feature.ts'
import type { DbWsdStandpipe } from './wsdStandpipe.ts'

const p = (x: number, y: number): Point => ({ x, y })

let editor: FakeEditor
// A fresh drawing for each test, as `pipesNow` and `spans` look at all the pipes there are.
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, pipes, labels, feature])
  editor.drawing.fontStore = tinyFonts()
})

/**
 * One call is one commit, and so one step for `commitUndo`.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
/**
 * The objects have been altered already; this only reports them, all in the same transaction.
 */
const change = (...objects: { replaceAttrs(attrs: any): void }[]) =>
  step((transaction) => {
    for (const one of objects) transaction.updateEntity(one as never)
  })
/**
 * Level by default, with one height for both ends. `more` is spread last and can override
 * anything.
 */
const pipe = (from: Point, to: Point, height: number, more: object = {}) => ({
  ...{ type: '给水', startElevation: height, endElevation: height },
  pipeItem: { type: 'line', startPoint: from, endPoint: to, startWidth: 0, endWidth: 0 },
  ...more,
})
const drawPipes = (...list: object[]) =>
  step((transaction) => {
    for (const customedProps of list) transaction.newEntity('waterPipe', { customedProps })
  })
const pipesNow = () => editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[]
/**
 * Sorted as text, so the order in which pipes were made doesn't matter, though the direction of
 * each does.
 */
const spans = () =>
  pipesNow()
    .map(({ start, end }) => [start, end].map(({ x, y }) => `${x} ${y}`).join(' – '))
    .sort()

/**
 * Reaches from height 0 to 3 unless `props` says otherwise; the tests around it rely on these
 * limits.
 */
async function place(props: object = {}, position = p(500, 0)): Promise<DbWsdStandpipe> {
  let made: DbWsdStandpipe | undefined
  await step((transaction) => {
    made = transaction.newEntity<DbWsdStandpipe>('wsdStandpipe', {
      ...{ position, rotate: 0, sx: 1, sy: 1, sz: 1 },
      customedProps: { type: '给水', bottomElevation: 0, topElevation: 3, number: '1', diameter: 50, ...props },
    })
  })
  return made as DbWsdStandpipe
}

// The pipes at 3 and 0 lie just on the limits and are parted, which makes seven out of five. The
// one at 3.1 passes above, the one at 2 is of another system, and the one at 5 ends here and is
// joined despite its height.
test('it parts the pipes within its height, joins those that end at it, and leaves them whole when it goes', async () => {
  await drawPipes(
    pipe(p(0, 0), p(1000, 0), 3),
    pipe(p(500, -500), p(500, 500), 0),
    // Passes over it, and one of another system.
    pipe(p(0, -500), p(1000, 500), 3.1),
    pipe(p(0, 500), p(1000, -500), 2, { type: '污水' }),
    // Ends at it from above.
    pipe(p(500, 0), p(700, 900), 5),
  )
  const standpipe = await place()
  expect(spans()).toEqual([
    '0 -500 – 1000 500',
    '0 0 – 500 0',
    '0 500 – 1000 -500',
    '500 -500 – 500 0',
    '500 0 – 1000 0',
    '500 0 – 500 500',
    '500 0 – 700 900',
  ])
  // Four halves and the pipe that ends here.
  expect(standpipe.customedProps.connectPipeIds).toHaveLength(5)

  // Not so high any more: the upper pipe is whole again.
  standpipe.write({ topElevation: 2 })
  // With the top at 2 the pipe at 3 is out of reach, so its halves become one and seven turn into
  // six.
  await change(standpipe)
  expect(spans()).toHaveLength(6)
  expect(spans()).toContain('0 0 – 1000 0')

  await step((transaction) => transaction.destroyEntity(standpipe))
  // The lower pipe closes as well, back to the five that were drawn.
  expect(spans()).toHaveLength(5)
  // Undo restores the standpipe with its top at 2, so only the lower pipe is parted again.
  await editor.commitUndo()
  expect(spans()).toHaveLength(6)
})

/**
 * The link is written on both sides in one transaction: the label names its standpipe, the
 * standpipe lists the label. The leader starts at the standpipe, and the line with the texts runs
 * 400 to the right.
 */
async function withLabel(): Promise<[DbWsdStandpipe, DbStandpipeDimension]> {
  const standpipe = await place()
  let label: DbStandpipeDimension | undefined
  await step((transaction) => {
    label = transaction.newEntity<DbStandpipeDimension>('standpipeDimension', {
      customedProps: {
        ...{ startPoint: p(500, 0), turnPoint: p(1000, 500), endPoint: p(1400, 500), standPipeId: standpipe.selId },
        ...{ dimensionPrefix: 'JL', standpipeNumber: '1', pipeDiameter: 50 },
      },
    })
    standpipe.write({ dimensionIds: [label.selId] })
    transaction.updateEntity(standpipe)
  })
  return [standpipe, label as DbStandpipeDimension]
}
const texts = (label: DbStandpipeDimension) => label.getEditTexts().map((text) => text.getNormalString())

test('its circle is as large as a sheet can show, and the inner one stays within it', async () => {
  const standpipe = await place({ radius: 2, radiusOfSmallCircle: 1 })
  for (const [key, value] of [
    ['radius', 5000],
    ['radius', 3],
    ['radiusOfSmallCircle', 4],
  ] as const)
    standpipe.setProperty(`customedProps.${key}`, value)
  // The radius ends at 3 with no trace of the 5000. The 4 asked for the inner circle would exceed
  // it, and half the radius is what remains.
  expect(standpipe.customedProps).toMatchObject({ radius: 3, radiusOfSmallCircle: 1.5 })
})

test('number and size are changed at the standpipe or at its label, and one undo takes both back', async () => {
  const [standpipe, label] = await withLabel()
  expect(texts(label)).toEqual(['JL-1', 'DN50'])
  standpipe.setProperty('customedProps.diameter', 100)
  await change(standpipe)
  expect(texts(label)).toEqual(['JL-1', 'DN100'])

  // Moving it doesn't write the old size back.
  label.translate(p(0, 300))
  // Text 0 is the number and text 1 the size. Of '2#-JL-7' the part behind the last dash becomes
  // the number.
  label.replaceAttrs(label.getAttrsAfterChangingText({ delta: deltaOf('2#-JL-7') }, 0))
  await change(label)
  expect(standpipe.customedProps).toMatchObject({ number: '7', diameter: 100 })
  expect(texts(label)).toEqual(['2#-JL-7', 'DN100'])
  // Takes back the number together with the label's text, but not the size, which was committed
  // earlier.
  await editor.commitUndo()
  expect([standpipe.customedProps.number, ...texts(label)]).toEqual(['1', 'JL-1', 'DN100'])

  // What cannot be read as a size stays.
  label.replaceAttrs(label.getAttrsAfterChangingText({ delta: deltaOf('?') }, 1))
  await change(label)
  expect(standpipe.customedProps.diameter).toBe(100)
  // The label doesn't outlive its standpipe.
  await step((transaction) => transaction.destroyEntity(standpipe))
  expect(label.isDestroyed()).toBe(true)
})

test('labels tell the size and the system that the format painter gives to a pipe and a standpipe', async () => {
  const [standpipe, label] = await withLabel()
  const waste = await place({ type: '污水', diameter: 100 }, p(5000, 0))
  standpipe.format(waste)
  await drawPipes(pipe(p(0, 3000), p(5000, 3000), 0, { diameter: 40 }))
  await drawPipes(pipe(p(0, 4000), p(5000, 4000), 0, { diameter: 65 }))
  const [thin, thick] = pipesNow()
  // Switching the label on is what gives the pipe its text.
  thin.editEntityByUIParams({ labelPipeDim: true })
  const shown = () => (thin.customedProps.text ? deltaText(thin.customedProps.text.delta) : undefined)
  expect(shown()).toBe('DN40')
  thin.format(thick)
  await change(standpipe, thin)
  // The pipe's label goes from DN40 to DN65. At the standpipe the other system changes the prefix
  // from JL to WL and the size to DN100, while its number stays 1.
  expect([shown(), ...texts(label)]).toEqual(['DN65', 'WL-1', 'DN100'])
})

test('the leader follows its standpipe, and a copy of either speaks for itself', async () => {
  const [standpipe, label] = await withLabel()
  standpipe.translate(p(0, -100))
  await change(standpipe)
  // Only the start of the leader moves along; the turn stays where it was put.
  expect(label.customedProps).toMatchObject({ startPoint: p(500, -100), turnPoint: p(1000, 500) })

  const copy = standpipe.clone()
  copy.write({ number: '9' })
  // The copy still carries the id of the label, yet its 9 must not reach it.
  await step((transaction) => void transaction.newEntityByDbModel(copy))
  expect(texts(label)).toEqual(['JL-1', 'DN50'])

  // Without its label it can still be changed.
  await step((transaction) => transaction.destroyEntity(label))
  standpipe.translate(p(0, 100))
  await change(standpipe)
  // Down by 100 and up again leads back to the first place, read from the committed state to show
  // that the change went through.
  expect(standpipe.originAttrs?.position).toEqual(p(500, 0))
})

// Each case gives the direction in which the text line should run afterwards, as a unit along x.
test.each<[string, (label: DbStandpipeDimension) => void, Point]>([
  ['turned a quarter', (label) => label.rotate(Math.PI / 2, p(500, 0)), p(-1, 0)],
  ['mirrored', (label) => label.mirror(p(500, 0), p(500, 1)), p(-1, 0)],
  ['with its turn dragged to the other side', (label) => label.moveGripPointsAt(1, p(0, 500)), p(-1, 0)],
  ['moved', (label) => label.translate(p(5, 5)), p(1, 0)],
])('the line with the texts points away from the standpipe: %s', async (_, act, way) => {
  const [, label] = await withLabel()
  act(label)
  const { turnPoint, endPoint } = label.customedProps
  // Rounding removes the tiny remainders of a turn by a quarter. The length of 400 has to survive
  // every case.
  expect(p(Math.round(endPoint.x - turnPoint.x), Math.round(endPoint.y - turnPoint.y))).toEqual(p(400 * way.x, 0))
})

// Digits keep their width, so 09 becomes 10 and 099 becomes 100. Letters carry over from Z to AA.
// A word gets a 2 behind a blank, Chinese text one without.
test.each([
  ['9', '10'],
  ['A9', 'A10'],
  ['L09', 'L10'],
  ['099', '100'],
  ['a', 'b'],
  ['Z', 'AA'],
  ['AZ', 'BA'],
  ['', '1'],
  ['3-', '31'],
  ['Ground', 'Ground 2'],
  ['Ground 2', 'Ground 3'],
  ['首层', '首层2'],
])('behind %s comes %s', (text, next) => {
  expect(increaseNumber(text)).toBe(next)
})

test('numbers that are counted in digits go on behind the highest', () => {
  // Compared as numbers, since as text 2 would come behind 11. 'A7' and the empty entry don't
  // count.
  expect(numberBehind(['2', '11', 'A7', ''])).toBe('12')
})
