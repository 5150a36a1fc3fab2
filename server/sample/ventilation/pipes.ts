/*
 * Builds two sample pipe runs, one for water and one for refrigerant, as `Linked` entries for
 * `drawLinked`. `pipeRuns` lays them out from fixed coordinates. Pipes, valve and risers are tied
 * together by names that are turned into identifiers when the shapes are made. The refrigerant run
 * is interrupted by a joint, from which a thinner pipe leads to the indoor unit. The end points of
 * these parts have to agree with each other, as nothing computes one from another.
 */
import { symbolIdOf } from '../../library/systemLibrary.ts'
import { object, SCALE } from '../architecture/objects.ts'
import type { Pen } from '../pen.ts'
import { point } from '../records.ts'
import type { Pt } from '../regions.ts'
import type { Linked } from './linked.ts'
import { indoorUnit, outdoorUnit } from './units.ts'

const [WATER, REFRIGERANT] = ['空冷供水', '冷媒管']
/**
 * Gives `PIPE-冷媒管` for the pipes themselves and `PIPE-冷媒管-立管` for a part. `units.ts` writes the
 * layer of its devices out in full, so a change of this pattern has to be made there too.
 */
const layerOf = (kind: string, part?: string) => ['PIPE', kind, ...(part ? [part] : [])].join('-')
export const pipeLayers: Readonly<Record<string, [string, string?]>> = {
  [layerOf(WATER)]: ['4', 'HVAC_LG'],
  ...Object.fromEntries(['立管', '标注', '阀门'].map((part) => [layerOf(WATER, part), ['4']])),
  [layerOf(REFRIGERANT)]: ['40'],
  ...Object.fromEntries(['立管', '标注', '配件', '设备'].map((part) => [layerOf(REFRIGERANT, part), ['40']])),
}
/** Of the numbers of standpipes. */
export const NUMBERS = '_VHVAC_SERIAL'
/** Metres. */
const LEVEL = 2.8

const water = { type: WATER, material: '热镀锌钢管', insideDiameter: 50, prefix: 'DN' }
const refrigerant = (liquid: number, gas: number) => ({
  ...{ type: REFRIGERANT, material: '紫铜管', insideDiameter: 10, prefix: 'D', liquid, gas },
})

/**
 * `devices` are names of other entries on the pipe. The link goes both ways: a valve or riser
 * names its pipe in turn, and a name that is absent from the list makes `idOf` throw.
 */
const pipe = (name: string, kind: { type: string }, ends: readonly Pt[], devices: readonly string[] = []): Linked => ({
  ...{ name, layer: layerOf(kind.type) },
  shape: (idOf) =>
    object('condensatePipe', {
      ...{ ...kind, points: ends.map(point), shelter: 1, slope: 0, elevation: LEVEL, dimensionType: '管径' },
      ...{ connectIds: devices.map(idOf), drawingRatio: SCALE, lineWeight: 0.5 },
    }),
})

/**
 * `sizes` and `label` are spread last into the properties of the standpipe and of its label, so
 * they may add to the defaults or replace them. `on` is the name of the pipe it stands on.
 */
interface Riser {
  on: string
  at: Pt
  kind: { type: string; material: string }
  code: string
  /** What it shows of its size. */
  sizes: object
  label: object
}

/** With its number, up to the right. */
function riser(pen: Pen, name: string, { on, at, kind: { type, material }, code, sizes, label }: Riser): Linked[] {
  const common = { drawingRatio: SCALE, drawingRotate: 0 }
  const [x, y] = at
  const labelled = `label of ${name}`
  // The standpipe and its label hold each other's identifiers, so they are returned together. The
  // leader goes 500 up to the right and then 100 level: from (9000, −6000) by (9500, −5500) to
  // (9600, −5500).
  return [
    {
      ...{ name, layer: layerOf(type, '立管') },
      shape: (idOf) =>
        object(
          'hvacStandpipe',
          {
            ...{ ...common, type, material, number: '1', diameter: 50, radius: 1.5, radiusOfSmallCircle: 0, ...sizes },
            ...{ direction: 'unknown', bottomElevation: 0, topElevation: LEVEL },
            ...{ connectPipeIds: [idOf(on)], dimensionIds: [idOf(labelled)] },
          },
          { position: point(at) },
        ),
    },
    {
      ...{ name: labelled, layer: layerOf(type, '标注') },
      shape: (idOf) =>
        object('standpipeDimension', {
          ...{
            ...common,
            startPoint: point(at),
            turnPoint: point([x + 500, y + 500]),
            endPoint: point([x + 600, y + 500]),
          },
          ...{ dimensionType: 'numberAndPipeDiameter', fontHeight: 3.5, distanceToPipe: 4, textColor: 'ByLayer' },
          ...{ isAdjustTextBaselineLength: true, textStyleId: pen.id('textStyle', NUMBERS), standPipeId: idOf(name) },
          ...{ dimensionPrefix: code, standpipeNumber: '1', pipeDiameter: 50, ...label },
        }),
    },
  ]
}

/**
 * `VALVE` is declared further down, which works because it is read when `valve` is called and not
 * while the module loads.
 */
function valve(name: string, on: string, at: Pt): Linked {
  const symbolId = symbolIdOf('hvac', '水管阀件/平面阀门', '闸阀')
  const size = { horizontalScale: 1, verticalScale: 1, drawingRatio: SCALE, horizontalLength: VALVE.length }
  return {
    ...{ name, layer: layerOf(WATER, '阀门') },
    shape: (idOf) =>
      object(
        'hvacValve',
        { ...size, initHorizontalLength: VALVE.length, symbolId, pipeId: idOf(on) },
        { position: point(at), sx: SCALE, sy: SCALE },
      ),
  }
}
const VALVE = { length: 400 }

/** Its apex looks to the left; one stub goes on in line, the other lies below. */
function branchJoint(apex: Pt): Linked {
  const [body, stub] = [400, 200]
  // The strokes are drawn with the apex at the origin and the body towards negative x: the base
  // lies at −340 and the stubs end at −540.
  const base = -0.85 * body
  const half = body / 2
  const strokes: readonly (readonly [Pt, Pt])[] = [
    [
      [0, 0],
      [base, half],
    ],
    [
      [0, 0],
      [base, -half],
    ],
    [
      [base, half],
      [base, -half],
    ],
    [
      [base, 0],
      [base - stub, 0],
    ],
    [
      [base, -half / 2],
      [base - stub, -half / 2],
    ],
  ]
  const size = { dividePipeLength: body, branchPipeLength: stub, hasHatch: false, modelNumber: '' }
  const props = {
    ...size,
    points: strokes.map((ends) => ends.map(point)),
    elevation: LEVEL,
    lineWeight: 0.5,
    drawingRatio: SCALE,
  }
  return {
    layer: layerOf(REFRIGERANT, '配件'),
    // Turning by 180 degrees and flipping y together mirror x alone. The body thus points to the
    // right while the second stub stays below. With the apex at 4460 the stubs end at x = 5000,
    // one in line and one 100 lower, just where `beyond` and `branch pipe` start.
    shape: () => object('dividePipe', props, { position: point(apex), rotate: 180, sy: -1 }),
  }
}

export function pipeRuns(pen: Pen): Linked[] {
  const [upper, lower] = [-6000, -7800]
  const [waterEnd, gasEnd]: Pt[] = [
    [9000, upper],
    [9000, lower],
  ]
  const [main, branch] = [refrigerant(9.53, 15.88), refrigerant(6.35, 12.7)]
  // The gap from 4460 to 5000 is filled by the joint. If the joint is moved or its measures
  // change, the starts of the two pipes behind it have to be changed as well. The branch goes down
  // from −7900 to −8700, where the indoor unit has its upper side.
  return [
    pipe('water', water, [[0, upper], waterEnd], ['valve', 'water riser']),
    valve('valve', 'water', [2500, upper]),
    ...riser(pen, 'water riser', { on: 'water', at: waterEnd, kind: water, code: 'LGL', sizes: {}, label: {} }),
    pipe('refrigerant', main, [
      [0, lower],
      [4460, lower],
    ]),
    branchJoint([4460, lower]),
    pipe('beyond', main, [[5000, lower], gasEnd], ['refrigerant riser']),
    pipe('branch pipe', branch, [
      [5000, lower - 100],
      [5000, lower - 900],
    ]),
    outdoorUnit([0, lower]),
    indoorUnit([5000, lower - 900]),
    ...riser(pen, 'refrigerant riser', {
      ...{ on: 'beyond', at: gasEnd, kind: main, code: 'LML', sizes: { liquidPipe: 9.53, gasPipe: 15.88 } },
      label: { pipeDim: '∅9.53, ∅15.88' },
    }),
  ]
}
