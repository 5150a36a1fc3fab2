/*
 * Checks how parking bays are numbered and laid out, first on the plain functions and then by
 * running the command in a fake editor with two clicks.
 */
import { expect, test } from 'vitest'
import type { PolylineItem } from '#geometry/base/types.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import type { archTextRecord } from '../../shared/annotation/writings.ts'
import shared from '../../shared/feature.ts'
import parking from './feature.ts'
import { advanceNumber, isSpace, parkingRow, type ParkingParams } from './parkingRow.ts'

// Only the last group of digits grows: in 'P1-08' the 1 stays and 08 becomes 11. Zeros keep the
// width until the number needs the room, and a text without digits comes back unchanged.
test.each([
  ['A009', 1, 'A010'],
  ['A099', 1, 'A100'],
  ['P1-08', 3, 'P1-11'],
  ['7', 5, '12'],
  ['B2 east', 1, 'B3 east'],
  ['north', 2, 'north'],
])('%s goes up by %i to %s', (text, count, expected) => expect(advanceNumber(text, count)).toBe(expected))

test('bays stand side by side on the chosen side of their line, each with its number', () => {
  const params: ParkingParams = {
    ...{ spaceWidth: 2500, spaceLength: 5300, isShowCar: false, isDimSpaceId: true, startSpaceId: 'A09' },
    ...{ isDimSpaceNum: false, wordHeight: 3.5, textStyleId: '' },
  }
  const row = (isLeft: boolean, x: number) =>
    parkingRow({ x: 0, y: 0 }, { x, y: 0 }, isLeft, params, { drawingRatio: 100 })
  // A line of 7000 holds two bays of 2500 and leaves 2000 over. The numbers stand at the middles,
  // 1250 and 3750.
  const built = row(true, 7000)
  const texts = built.filter((record) => !isSpace(record)) as unknown as ReturnType<typeof archTextRecord>[]
  expect(texts.map(({ customedProps, position }) => [customedProps.content, position.x])).toEqual([
    ['A09', 1250],
    ['A10', 3750],
  ])
  // Letters are 3.5 × 100 = 350 high in the drawing, and on this side their foot is 0.3 of that,
  // 105, above the line.
  expect(texts[0].position.y).toBeGreaterThan(0)
  const [below] = row(false, 2500)
  expect(new GeoPolyline(below.dataArray as PolylineItem[]).getBbox()).toMatchObject({ minY: -5300, maxX: 2500 })
  // 2400 is less than one bay, so there is no row at all.
  expect(row(true, 2400)).toEqual([])
})

test('a row brings the text style of its numbers along once', async () => {
  // Empty stored values let the defaults of the fields apply: bays 2500 wide, with numbers.
  lastUsed.set('paringSpaceParamsJson', {})
  const editor = new FakeEditor([...dimensionFeatures, shared, parking])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  await editor.triggerCmd('parkingSpace')
  editor.click(0, 0)
  // 8000 / 2500 gives three bays, hence three numbers that share the one style.
  editor.click(8000, 0)
  const styles = drawing.textStyles.map(({ selId, attrs }) => [selId, attrs.name])
  expect(styles.map(([, name]) => name)).toEqual(['_VCH_DIM'])
  const texts = drawing.entities().filter(({ typeName }) => typeName === 'archText')
  expect(texts.map(({ attrs }) => attrs.customedProps.textStyleId)).toEqual(Array(3).fill(styles[0][0]))
})
