/*
 * Checks the calculators for lighting, voltage loss and cable trays, mostly by calling their
 * functions on records made from the default parameters; the sizes of rooms are tested through the
 * command in a fake editor. A record is filled from defaults, then from the tables, and calculated
 * last, and the helpers `lineOf` and `trayFor` keep to that order. Many of these functions write
 * into the record they are given, whereas `changed` returns a new one, which lets a test go on
 * using the record it started from.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { defaultParams } from '#common/program/paramFields.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import { add, midPoint, rotateVector } from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import command from './feature.ts'
import {
  calculateLightsNums,
  changed,
  illuminanceFields,
  type IlluminanceOptions,
  takeRequirement,
} from './light/illuminance.ts'
import { handleConfirm } from './light/utilization.ts'
import { bridgeAreaSpecMap } from './trays/cableTables.ts'
import {
  type BridgeCalculation,
  expandOriginalData,
  handleCalculate,
  handleClearData,
  showCables,
  TOO_LARGE,
  traySizingFields,
} from './trays/traySizing.ts'
import { elcLineNames } from './voltage/lineKinds.ts'
import {
  calcutaleRes,
  changeElcLineName,
  changeLineVersionAndArea,
  increaseLoad,
  type VoltageLoss,
  voltageLossFields,
} from './voltage/voltageLoss.ts'

/**
 * Counts of cables are stored for each cable model and would otherwise leak from one test into the
 * next.
 */
const storage = ['illuminanceCalculate', 'bridgeCalculate.DLDLA', 'bridgeCalculate.DLDLB']
beforeEach(() => {
  for (const key of storage) localTexts.removeItem(key)
})

// ----- light -----

const room = (long: number, wide: number, more: Partial<IlluminanceOptions> = {}) =>
  changed(defaultParams(illuminanceFields), { roomLong: long, roomWidth: wide, ...more })

test('lamps for a room: as many as its illuminance needs, or as the user says', () => {
  // 300 lx · 40 m² / (2 · 2600 lm · 0.6 · 0.8) = 4.8, and five lamps take 5 · 2 · 28 W.
  const five = room(8, 5)
  // Checked backwards from five lamps: 5 · 2 · 2600 · 0.6 · 0.8 / 40 = 312 lx and 5 · 56 / 40 = 7
  // W/m².
  expect(five).toMatchObject({ recommendedNumberOfFixtures: 5, illuminanceValueVerification: 312, powerDensity: 7 })
  // With `inputLights` the typed number stands, and the other figures follow from it: twice the
  // lamps, twice the values.
  const typed = changed(five, { inputLights: true, recommendedNumberOfFixtures: 10 })
  expect(typed).toMatchObject({ recommendedNumberOfFixtures: 10, illuminanceValueVerification: 624, powerDensity: 14 })
  // Half a lamp is none, but a room needs one; halves go up.
  const perLamp = (lamps: number) => room(8, 5, { illuminanceRequirementValue: lamps * 62.4 })
  // One lamp gives 2 · 2600 · 0.48 / 40 = 62.4 lx in this room, so the requirement is set in
  // multiples of that.
  expect([0.4, 2.5].map((lamps) => perLamp(lamps).recommendedNumberOfFixtures)).toEqual([1, 3])
  // A divisor of zero is named in `unfit` and the earlier results stay. A side of zero is reported
  // as `area`, since that is what divides.
  for (const field of ['maintenanceFactor', 'utilizationfactor', 'roomLong'] as const)
    expect(changed(five, { [field]: 0 })).toMatchObject({
      ...{ unfit: field === 'roomLong' ? 'area' : field, recommendedNumberOfFixtures: 5, powerDensity: 7 },
    })
})

test('what a room needs may be known in part; surfaces that the table lacks give no factor', () => {
  const record = room(8, 5)
  // A dash counts as 0 instead of spoiling the sums with NaN. The limit comes out as 0, which the
  // dialog shows as a dash.
  takeRequirement({ illuminanceIsRequired: 50, currentValueOfPowerDensity: '-', targetValueOfPowerDensity: 8 }, record)
  calculateLightsNums(record)
  expect(record).toMatchObject({ powerDensityCanonicalValues: [0, 8], convertThePowerDensityLimit: 0 })
  const table = {
    ...{ headlinerReflectanceRatio: [70, 70], wallReflectanceRatio: [50, 30], groundReflectanceRatio: [20, 20] },
    ...{
      chambershapeIndex: [0.8, 1, 1.25],
      utilizationfactorTable: [
        [40, 35],
        [45, 41],
        [50, 46],
      ],
    },
  }
  // No interpolation: 0.9 takes the row of 0.8, so 40 % and not 42.5 %. Beyond the last row that
  // one is used, giving 46 %. No column has walls of 10, hence undefined.
  const factor = (index: number, wall: number) => handleConfirm(index, { headliner: 70, wall, ground: 20 }, table)
  expect([factor(0.9, 50), factor(2, 30), factor(1, 10)]).toEqual([0.4, 0.46, undefined])
})

test('the size of a room comes from two points, or from a polyline with the box around it', async () => {
  const editor = new FakeEditor([core, line, polyline, rect, command])
  await editor.triggerCmd('illuminanceCalculate')
  const size = () => {
    const { roomLong, roomWidth, recommendedNumberOfFixtures } = editor.activeCmd.jig.params
    return [roomLong, roomWidth, recommendedNumberOfFixtures]
  }
  editor.click(0, 0)
  editor.click(5000, 0)
  editor.click(5000, 8000)
  // `roomLong` is the extent along y and `roomWidth` the one along x, in metres. This holds below
  // too, where the long side is the shorter one.
  expect(size()).toEqual([8, 5, 5])
  const corners = [
    [0, 0],
    [400, 0],
    [400, 100],
    [100, 100],
    [100, 200],
    [0, 200],
  ].map(([x, y]) => ({ x, y }))
  editor.store(ObjectNameEnum.PolylinePlus, 1, {
    dataArray: GeoPolyline.fromPoints(corners, true).dataArray,
    closed: true,
  })
  // Switches to picking a polyline. The first click lies inside the shape but not on its outline,
  // so the size stays; the second hits the lower edge.
  editor.inputViewController.type('P')
  editor.click(250, 60)
  expect(size()).toEqual([8, 5, 5])
  editor.click(250, 0)
  // The L-shaped outline counts with its box of 400 by 200, and so small a room still gets one
  // lamp.
  expect(size()).toEqual([0.2, 0.4, 1])
  // Without a room the rectangle in which one clicks does as well, turned as it is.
  editor.store(ObjectNameEnum.Rect, 2, { x: 2000, y: 2000, width: 500, height: 300, angle: 0.3 })
  editor.activeCmd.jig.changeParams({ selectRoomType: 0 })
  editor.click(2200, 1900)
  // An upright box around the turned rectangle would give about 0.43 by 0.57 instead.
  expect(size().slice(0, 2)).toEqual([0.3, 0.5])
  // A room is no larger for being turned.
  const turned = corners.map((corner) => add({ x: 4000, y: 0 }, rotateVector(corner, Math.PI / 6)))
  editor.store(ObjectNameEnum.PolylinePlus, 3, {
    dataArray: GeoPolyline.fromPoints(turned, true).dataArray,
    closed: true,
  })
  editor.activeCmd.jig.changeParams({ selectRoomType: -1 })
  // The middle of an edge, because the outline itself has to be hit. An upright box around this
  // turned shape would measure about 0.29 by 0.45.
  const { x, y } = midPoint(turned[0], turned[1])
  editor.click(x, y)
  expect(size().slice(0, 2)).toEqual([0.2, 0.4])
})

// ----- voltage -----

function lineOf(more: Partial<VoltageLoss>): VoltageLoss {
  // The order matters: choosing the kind of line sets values that depend on it, so the test's own
  // go in afterwards, and the values for the cross-section are looked up last. Each record gets a
  // list of loads of its own, since `increaseLoad` adds to it.
  const [usual] = elcLineNames
  const record = { ...defaultParams(voltageLossFields({ selectedElcLine: usual })), multiLoadData: [] }
  changeElcLineName(usual, record)
  Object.assign(record, { selectedSectionalArea: 70 }, more)
  changeLineVersionAndArea(record)
  return record
}
const answer = (more: Partial<VoltageLoss>) => {
  const record = lineOf(more)
  // Whichever comes first: the message that is returned, the name of the unfit field, or the
  // result.
  return calcutaleRes(record) ?? record.unfit ?? record.result
}

test('the voltage that a line loses, and how long it may be', () => {
  // The factors 0.75 and 0.6 in the sums below are the tangent and sine that belong to a power
  // factor of 0.8.
  const load = { loadOrCurrent: 10, lineLength: 0.1 }
  // 1 / (10 · 0.38²) · (0.31 + 0.147 · 0.75) · 10 · 0.1 = 0.291 %
  expect(answer({ multiLoadData: [load] })).toBe(0.291)
  // Losses of several loads add up.
  expect(answer({ multiLoadData: [load, load] })).toBe(0.582)
  // One phase and neutral: 2 · 3 times as much for the one load, whatever stands in the table.
  const single = { selectedMatchlineShape: 'lineToNeutral', powerLoad: 10, lineLengthInput: 0.1 }
  expect(answer({ ...single, multiLoadData: [load, load] })).toBe(1.746)
  // √3 / 3.8 · (0.31 · 0.8 + 0.147 · 0.6) · 20 · 0.1
  expect(answer({ selectedMoment: '2', multiLoadData: [{ loadOrCurrent: 20, lineLength: 0.1 }] })).toBe(0.306)
  // The other way round: ten times the loss of the first case at the same load allows ten times
  // its length, 0.1 · 10 = 1.
  expect(answer({ selectedCalculateType: '2', powerLoad: 10, voltageLossInput: 2.91 })).toBe(1)
})

// The second case has no loads either, yet the field is named: a zero divisor is noticed before
// the empty table.
test.each([
  { more: {}, says: 'archElectrical.voltageLossCalculate.dataNotEnteredCompletely' },
  { more: { selectedRateRatio: 0 }, says: 'selectedRateRatio' },
  { more: { selectedCalculateType: '2', powerLoad: 0 }, says: 'powerLoad' },
] as const)('a line with $more has no answer but $says', ({ more, says }) => {
  expect(answer(more)).toBe(says)
})

test('a load joins the table as power or as current; wires of 380 V go by how they are laid', () => {
  const record = lineOf({ powerLoad: 3, computedCurrent: 7, lineLengthInput: 0.2 })
  increaseLoad(record)
  record.selectedMoment = '2'
  increaseLoad(record)
  // `selectedMoment` decides which input is taken: first the power 3, then, with '2', the current
  // 7.
  expect(record.multiLoadData.map(({ loadOrCurrent }) => loadOrCurrent)).toEqual([3, 7])
  record.threePhaseWireKind = '明敷'
  changeElcLineName('380V三相导线', record)
  // Read out now, because the next lookup overwrites it in the same record. Wires laid in the open
  // lie further apart than those in a pipe, which raises their inductance.
  const open = record.selectedInductance
  record.threePhaseWireKind = '穿管'
  changeLineVersionAndArea(record)
  expect(record.selectedInductance).toBeLessThan(open)
})

// ----- trays -----

function trayFor(more: Partial<BridgeCalculation>, rows: Parameters<typeof expandOriginalData>[0], counts: number[][]) {
  // `showCables` comes before the test's own rows, which would otherwise be replaced.
  // `counts[i][k]` goes to the field `number` with k + 1, so [[2, 5]] sets `number1` to 2 and
  // `number2` to 5; `counts` needs an entry for each row.
  const record = { ...defaultParams(traySizingFields), ...more }
  showCables(record)
  record.cableData = expandOriginalData(rows, record)
  record.cableData = record.cableData.map((row, i) => ({
    ...row,
    ...Object.fromEntries(counts[i].map((count, k) => [`number${k + 1}`, count])),
  }))
  handleCalculate(record)
  return record
}

test('the tray for some cables', () => {
  const row = (...diameters: (number | string | undefined)[]) => ({
    ...{ CSR: '1', data: diameters.map((diameter) => ({ diameter })) },
  })
  // A diameter of 2 has an area of 3.14; at a fill of 40 % that needs 3.14 / 0.4 = 7.85, and the
  // tray of 50 by 50 is enough.
  expect(trayFor({}, [row(2)], [[1]]).calculateResult).toEqual({
    ...{ totalWidth: 2, totalNumber: 1, totalArea: 3.14, scaleArea: 3.14, calculateArea: 7.85 },
    ...{ spec: '50x50', area: 2500 },
  })
  // '<8' counts as 8, so two take 16. The five in the column without a diameter are ignored.
  expect(trayFor({}, [row('<8', undefined)], [[2, 5]]).calculateResult).toMatchObject({
    totalWidth: 16,
    totalNumber: 2,
  })
  // The width is not the plain sum of diameters here, which would be 2.
  expect(trayFor({ cableModel: 'A' }, [row(12, 1, 1)], [[0, 1, 1]]).calculateResult.totalWidth).toBe(60)
  // As large as a standard tray is too large for it.
  const exact = [{ CSR: '1', data: [{ area: 1000 }] }]
  // 1000 / 0.4 is exactly the 2500 of the 50 by 50 tray, so the next size is taken.
  expect(trayFor({}, exact, [[1]]).calculateResult).toMatchObject({
    calculateArea: 2500,
    spec: bridgeAreaSpecMap[5000],
  })
  // 1000 · 1000 / 0.4 = 2,500,000 is beyond the largest tray; the area is then the text '0' and
  // not a number.
  expect(trayFor({}, exact, [[1000]]).calculateResult).toMatchObject({ spec: TOO_LARGE, area: '0' })
  expect(trayFor({ fillRate: 0 }, exact, [[1]])).toMatchObject({ unfit: 'fillRate', calculateResult: { spec: '' } })
})

test('counts are kept for each kind of cable until they are cleared', () => {
  // Acts like opening the calculator again: a fresh record, into which `showCables` brings the
  // stored counts.
  const open = (cableModel: 'A' | 'B') => {
    const record = { ...defaultParams(traySizingFields), cableModel }
    showCables(record)
    return record
  }
  const record = open('B')
  record.cableData[3].number2 = 4
  // Calculating is what stores the counts; setting the field alone does not.
  handleCalculate(record)
  expect([open('B').cableData[3].number2, open('A').cableData[3].number2]).toEqual([4, undefined])
  // Clears the record at hand as well as the stored counts.
  handleClearData(record)
  expect([record.cableData[3].number2, open('B').cableData[3].number2]).toEqual([undefined, undefined])
})
