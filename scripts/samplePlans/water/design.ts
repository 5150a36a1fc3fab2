import { drawPlan } from '#server/sample/water/drawing.ts'
import { symbolIdOf } from '#server/library/systemLibrary.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import { pipelineLayerId } from '#plugins/shared/settings/settingLayers.ts'
import { valveAngle } from '#plugins/shared/pipes/valve.ts'
import { placedAngle } from '#plugins/shared/pipes/valves/placedValve.ts'
import type { DbStandpipe } from '#plugins/shared/standpipe/standpipe.ts'
import {
  diagramRecords,
  diagramSymbols,
  isPlanPipe,
  pipesShown,
  projectionOf,
} from '#plugins/wsd/commands/diagram/diagram.ts'
import { type Projection, project } from '#plugins/wsd/commands/diagram/projection.ts'
import { besidePipe } from '#plugins/wsd/commands/labels/besidePipe.ts'
import { slopeArrow } from '#plugins/wsd/commands/labels/slopeArrow.ts'
import { pipeTextLooks } from '#plugins/wsd/commands/labels/textLayer.ts'
import { equipmentLayerId } from '#plugins/wsd/commands/onPipes/equipmentLayer.ts'
import { wellTextStyle } from '#plugins/wsd/commands/outside/wells.ts'
import { queuePipe } from '#plugins/wsd/commands/pipe/newPipe.ts'
import { WaterType } from '#plugins/wsd/names.ts'
import { labelText } from '#plugins/wsd/objects/pipe/label.ts'
import { pipesAt } from '#plugins/wsd/objects/pipe/searching.ts'
import { slopeText } from '#plugins/wsd/objects/pipe/slope.ts'
import type { DbWaterPipe } from '#plugins/wsd/objects/pipe/waterPipe.ts'
import { standpipeLook } from '#plugins/wsd/objects/standpipe/look.ts'
import type { DbValve } from '#plugins/wsd/objects/valve/valve.ts'
import type { DbLayoutWell } from '#plugins/wsd/objects/well/well.ts'
import { startingSlope } from '#plugins/wsd/panels/pipes/slopeFields.ts'
import { DimensionCategories, type PipelineKind, PipelineLayerCategories } from '#plugins/wsd/settings/kinds.ts'
import {
  getPipelineLayer,
  getPipelineProps,
  getTextStyleByType,
  textStyleValues,
} from '#plugins/wsd/settings/pipelineSetting.ts'
import { at, type Draw } from '../step.ts'

type Pt = readonly [x: number, y: number]
const RATIO = 50
/** On paper. */
const LETTERS = 2.5

const symbol = (folder: string, name: string) => symbolIdOf('wsd', folder, name)
const symbols = {
  gate: symbol('VALVE', '闸阀'),
  tap: symbol('给水附件/平面', '水龙头'),
  tapInDiagram: symbol('给水附件/系统/通用系统', '水龙头系统'),
  floorDrain: symbol('排水附件/平面', '地漏'),
  floorDrainInDiagram: symbol('排水附件/排水点', '地漏系统'),
  outlet: symbol('排水附件/平面', '排水点'),
  trapInDiagram: symbol('排水附件/排水点', 'P形存水弯'),
  heater: symbol('设备', '热水器'),
  well: symbol('VWTSYS/室外/井/圆形井', '圆形检查井'),
  meterWell: symbol('VWTSYS/室外/井/圆形井', '圆形水表井'),
}

const [COLD, HOT, SEWAGE] = ['给水', '热给水', '污水'] as const

// ----- pipes -----

interface Run {
  system: PipelineKind
  diameter: number
  /** Metres, at the beginning and at the end. */
  heights: readonly [number, number?]
  through: readonly Pt[]
}

const GROUND = -0.8
const cold = (diameter: number, ...through: Pt[]): Run => ({ system: COLD, diameter, heights: [2.5], through })
/** Over the cold ones. */
const hot = (diameter: number, ...through: Pt[]): Run => ({ system: HOT, diameter, heights: [2.8], through })
const sewer = (diameter: number, heights: readonly [number, number], ...through: Pt[]): Run => ({
  ...{ system: SEWAGE, diameter, heights, through },
})

const standpipes = {
  water: [7400, 8740],
  sewage: [7690, 8740],
} as const
const wells: Readonly<Record<string, Pt>> = { W1: [7690, 10_800], W2: [14_000, 10_800], W3: [14_000, 3950] }
const meter: Pt = [4800, 10_200]

const runs: readonly Run[] = [
  { system: COLD, diameter: 32, heights: [GROUND], through: [[2600, 10_200], meter, [7400, 10_200], standpipes.water] },
  cold(25, standpipes.water, [7400, 6180], [9420, 6180], [9420, 4290], [10_330, 4290]),
  cold(15, [7400, 8620], [7920, 8620]),
  cold(15, [7400, 7800], [7640, 7800]),
  cold(15, [7400, 6980], [7640, 6980]),
  cold(20, [9130, 6180], [9130, 6400]),
  hot(20, [9260, 6400], [9260, 6310], [7530, 6310], [7530, 8390], [7920, 8390]),
  hot(15, [7530, 7500], [7640, 7500]),
  hot(20, [9260, 6310], [9260, 4140], [10_480, 4140]),
  sewer(110, [-0.35, -0.4], [7860, 6750], [7860, 8570], standpipes.sewage),
  sewer(110, [-0.344, -0.35], [7640, 6750], [7860, 6750]),
  sewer(50, [-0.365, -0.373], [7640, 7650], [7860, 7870]),
  sewer(50, [-0.35, -0.368], [8330, 7220], [7860, 7690]),
  sewer(50, [-0.386, -0.391], [8050, 8505], [7860, 8505]),
  sewer(110, [-0.9, -0.94], standpipes.sewage, wells.W1),
  sewer(75, [-0.45, -0.54], [10_610, 3950], wells.W3),
  sewer(160, [-0.94, -1.003], wells.W1, wells.W2),
  sewer(160, [-0.9, -0.969], wells.W3, wells.W2),
  sewer(160, [-1.003, -1.018], wells.W2, [15_000, 10_800]),
]

function queueRun({ system, diameter, heights: [from, to = from], through }: Run, t: BatchRequestTransaction): void {
  const lengths = through.slice(1).map(([x, y], i) => Math.hypot(x - through[i][0], y - through[i][1]))
  const total = lengths.reduce((sum, length) => sum + length, 0)
  const heightAt = (way: number) => Math.round((from + ((to - from) * way) / total) * 1000) / 1000
  let gone = 0
  for (const [i, length] of lengths.entries()) {
    const ends = [at(through[i]), at(through[i + 1])] as const
    const pipe = queuePipe(ends, { system, diameter, elevation: from, drawingRatio: RATIO }, t)
    const isOutside = through.some(([x, y]) => x > 12_600 || y > 9000)
    const { indoorPipe, outdoorPipe } = getPipelineProps(system, t.drawing) ?? {}
    pipe.write({ material: isOutside ? outdoorPipe : indoorPipe })
    if (to !== from) pipe.write({ startElevation: heightAt(gone), endElevation: heightAt(gone + length) })
    gone += length
  }
}
const pipes: Draw = (t) => {
  for (const run of runs) queueRun(run, t)
}

// ----- what stands on them -----

const layerOf = (group: string, system: string, t: BatchRequestTransaction) => {
  const layer = getPipelineLayer(group, system, t.drawing)
  return layer && pipelineLayerId(layer, t)
}
const styleOf = (category: string, t: BatchRequestTransaction) => {
  const style = getTextStyleByType(category, t.drawing)
  return style && queueTextStyle(t, textStyleValues(style)).selId
}
/** On a layer of the setting, as commands put it. */
const placed = (t: BatchRequestTransaction, layerId: string | undefined, [x, y]: Pt, scale: number, rotate = 0) => ({
  ...{ ...newEntityAttrs(t.drawing), ...(layerId && { layerId }) },
  ...{ position: { x, y }, rotate, sx: scale, sy: scale, sz: 1 },
})

interface Riser {
  system: PipelineKind
  at: Pt
  diameter: number
  heights: readonly [bottom: number, top: number]
  /** Where its label bends, and the side to which it goes on. */
  label: Pt
}
const risers: readonly Riser[] = [
  { system: COLD, at: standpipes.water, diameter: 32, heights: [GROUND, 2.5], label: [7000, 9500] },
  { system: SEWAGE, at: standpipes.sewage, diameter: 110, heights: [-0.9, 3], label: [8100, 9500] },
]
const riserLabel = (system: string, t: BatchRequestTransaction) => ({
  ...{ drawingRatio: RATIO, drawingRotate: 0, textStyleId: styleOf(DimensionCategories.STANDPIPE_DIMENSION, t) },
  ...{ dimensionType: 'numberAndPipeDiameter', fontHeight: 3, distanceToPipe: 3, textColor: 'ByLayer' },
  ...{ isAdjustTextBaselineLength: true, dimensionPrefix: `${getPipelineProps(system, t.drawing)?.dimCode}L` },
})

const drawRisers: Draw = (t) => {
  for (const { system, at: place, diameter, heights, label: turn } of risers) {
    const common = { drawingRatio: RATIO, drawingRotate: 0 }
    const standpipe = t.newEntity<DbStandpipe>(WaterType.WSD_STANDPIPE, {
      ...placed(t, layerOf(PipelineLayerCategories.STANDPIPE, system, t), place, 1),
      customedProps: {
        ...{ ...common, ...standpipeLook(system, t.drawing), type: system, number: '1', diameter },
        ...{ bottomElevation: heights[0], topElevation: heights[1] },
      },
    })
    const layerId = layerOf(PipelineLayerCategories.DIMENSION, system, t)
    const label = {
      ...{ ...riserLabel(system, t), standpipeNumber: '1', pipeDiameter: diameter, standPipeId: standpipe.selId },
      ...{ startPoint: at(place), turnPoint: at(turn), endPoint: at([2 * turn[0] - place[0], turn[1]]) },
    }
    const { selId } = t.newEntity('standpipeDimension', {
      ...{ ...newEntityAttrs(t.drawing), ...(layerId && { layerId }), customedProps: label },
    })
    standpipe.write({ dimensionIds: [selId] })
  }
}

/** Places at the ends of pipes, with the way in which they look. */
const taps: readonly (readonly [PipelineKind, Pt, degrees: number, height: number])[] = [
  [COLD, [7920, 8620], 0, 0.7],
  [HOT, [7920, 8390], 0, 0.7],
  [COLD, [7640, 7800], 0, 1],
  [HOT, [7640, 7500], 0, 1],
  [COLD, [7640, 6980], 0, 0.25],
  [COLD, [10_330, 4290], 0, 1],
  [HOT, [10_480, 4140], 0, 1],
]
const drains: readonly (readonly [Pt, degrees: number, isFloorDrain?: boolean])[] = [
  [[7640, 6750], 180],
  [[7640, 7650], 225],
  [[8050, 8505], 0],
  [[10_610, 3950], 180],
  [[8330, 7220], -45, true],
]
const valves: readonly Pt[] = [
  [7400, 8230],
  [9420, 5250],
  [9260, 5250],
  [6500, 10_200],
]

const fixtures: Draw = async (t) => {
  const { drawing } = t
  await loadSymbols(drawing, Object.values(symbols))
  for (const [system, place, degrees, elevation] of taps)
    t.newEntity(WaterType.JLATTACHMENTS, {
      ...placed(t, equipmentLayerId(system, t), place, RATIO, degrees),
      symbolId: symbols.tap,
      customedProps: { elevation, scale: RATIO, flow: 0.2, equivalent: 1, associateSystemId: symbols.tapInDiagram },
    })
  for (const [place, degrees, isFloorDrain] of drains) {
    const associateSystemId = isFloorDrain ? symbols.floorDrainInDiagram : symbols.trapInDiagram
    t.newEntity(WaterType.PLATTACHMENTS, {
      ...placed(t, equipmentLayerId(SEWAGE, t), place, RATIO, degrees),
      symbolId: isFloorDrain ? symbols.floorDrain : symbols.outlet,
      customedProps: { scale: RATIO, associateSystemId },
    })
  }
  for (const place of valves) {
    const [pipe] = pipesAt(at(place), drawing)
    const layerId = layerOf(PipelineLayerCategories.VALVE, pipe.getCategory(), t)
    const valve = t.newEntity<DbValve>(WaterType.BASE_WSD_VALVE, {
      ...placed(t, layerId, place, RATIO, placedAngle(valveAngle(pipe.axis, at(place)))),
      customedProps: { symbolId: symbols.gate, drawingRatio: RATIO, horizontalScale: 1, verticalScale: 1 },
    })
    valve.takeOwnLength()
  }
  t.newEntity(WaterType.Device, {
    ...placed(t, equipmentLayerId(HOT, t), [9200, 6680], 1),
    symbolId: symbols.heater,
    customedProps: { elevation: 1.5, scale: 1 },
  })
}

// ----- wells -----

interface Well {
  number: string
  at: Pt
  /** Where its heights stand. */
  label: Pt
  isMeter?: boolean
}
const allWells: readonly Well[] = [
  { number: 'W1', at: wells.W1, label: [8300, 11_700] },
  { number: 'W2', at: wells.W2, label: [14_600, 11_700] },
  { number: 'W3', at: wells.W3, label: [14_600, 3100] },
  { number: 'M1', at: meter, label: [5400, 11_100], isMeter: true },
]
const drawWells: Draw = (t) => {
  for (const { number, at: place, label, isMeter } of allWells) {
    const system = isMeter ? COLD : SEWAGE
    const diameter = 700
    const well = t.newEntity<DbLayoutWell>(WaterType.LAYOUT_WELL, {
      ...placed(t, layerOf(PipelineLayerCategories.WELL, system, t), place, diameter),
      symbolId: isMeter ? symbols.meterWell : symbols.well,
      customedProps: { wellDiameter: diameter, pipeType: system, hight: -0.15, location: '不标注', number },
    })
    const layerId = layerOf(PipelineLayerCategories.DIMENSION, system, t)
    t.newEntity(WaterType.WELL_DIM, {
      ...{ ...newEntityAttrs(t.drawing), ...(layerId && { layerId }), position: at(place) },
      customedProps: {
        ...{ wellId: well.selId, turnPoint: at(label), type: 1, drawingRatio: RATIO, textHeight: LETTERS },
        ...{ textStyleId: wellTextStyle(t), followed: ['topElevation', 'bottomElevation', 'serialNumber'] },
      },
    })
  }
}

// ----- sizes and slopes -----

/** Beside the pipe at the first place, on the side of the second. */
const sizes: readonly (readonly [Pt, Pt])[] = [
  [
    [3600, 10_200],
    [3600, 10_300],
  ],
  [
    [7400, 9700],
    [7300, 9700],
  ],
  [
    [8300, 6180],
    [8300, 6100],
  ],
  [
    [8300, 6310],
    [8300, 6400],
  ],
  [
    [9420, 5600],
    [9500, 5600],
  ],
  [
    [9260, 5600],
    [9200, 5600],
  ],
  [
    [7860, 7100],
    [7950, 7100],
  ],
  [
    [7690, 9900],
    [7800, 9900],
  ],
  [
    [12_050, 3950],
    [12_050, 4050],
  ],
  [
    [10_000, 10_800],
    [10_000, 10_900],
  ],
  [
    [14_000, 6000],
    [13_900, 6000],
  ],
]
const slopes: readonly (readonly [Pt, Pt])[] = [
  [
    [12_050, 3950],
    [12_500, 3850],
  ],
  [
    [10_000, 10_800],
    [11_000, 10_700],
  ],
  [
    [14_000, 6000],
    [14_100, 7000],
  ],
]
function pipeAt(place: Pt, t: BatchRequestTransaction, systems?: readonly string[]): DbWaterPipe {
  const pipe = pipesAt(at(place), t.drawing).find((one) => !systems || systems.includes(one.getCategory()))
  if (!pipe) throw new Error(`There is no pipe at ${place}`)
  return pipe
}
function labelSize(foot: Pt, beside: Pt, t: BatchRequestTransaction): void {
  const pipe = pipeAt(foot, t)
  const { position, rotate } = besidePipe(pipe.axis, at(beside), { textHeight: LETTERS, ratio: RATIO })
  const { layerId, textStyleId } = pipeTextLooks(pipe.getCategory(), t)
  const fontSize = LETTERS * RATIO
  const text = { position, rotate, delta: deltaOf(labelText(pipe.customedProps)), fontSize, textStyleId, layerId }
  pipe.write({ labelPipeDim: true, text, diameterTxtH: fontSize })
  t.updateEntity(pipe)
}

const labels: Draw = (t) => {
  const { drawing } = t
  for (const [foot, beside] of sizes) labelSize(foot, beside, t)
  for (const [foot, pointer] of slopes) {
    const pipe = pipeAt(foot, t)
    const look = { ...startingSlope(), LabelHeight: LETTERS, arrowLength: 18, arrowSize: 2 }
    const toldOf = { id: pipe.selId, tellsSlope: true, tellsLength: false }
    const text = slopeText(pipe, toldOf)
    const layerId = layerOf(PipelineLayerCategories.DIMENSION, pipe.getCategory(), t)
    t.newEntity('arrowDimension', {
      ...{ ...newEntityAttrs(drawing), ...(layerId && { layerId }) },
      textStyleId: styleOf(DimensionCategories.OTHER_DIMENSION, t),
      dataArray: slopeArrow(pipe, look, { foot: at(foot), pointer: at(pointer), ratio: RATIO, layout: 0 }),
      ...{ arrow1: 'closedFilled', arrowSize: 2, fontSize: LETTERS, drawingRatio: RATIO, drawingRotate: 0 },
      ...{ upText: text, downText: '', distRatio: 0.3, toldOf: { ...toldOf, text } },
    })
  }
}

// ----- what is written beside them -----

const notes: readonly (readonly [PipelineKind, Pt, string])[] = [
  [COLD, [2600, 10_500], 'From the water main'],
  [SEWAGE, [14_450, 10_450], 'To the sewer'],
]
const drawNotes: Draw = (t) => {
  const textStyleId = styleOf(DimensionCategories.OTHER_DIMENSION, t)
  for (const [system, place, content] of notes)
    t.newEntity('multiText', {
      ...{ ...newEntityAttrs(t.drawing), layerId: layerOf(PipelineLayerCategories.TEXT, system, t) },
      ...{ position: at(place), rotate: 0, delta: deltaOf(content), fontSize: 3 * RATIO, textStyleId },
      ...{ alignment: 'start', verticalMode: 1 },
    })
}

// ----- diagrams -----

interface DiagramOf {
  systems: readonly PipelineKind[]
  middle: Pt
  /** Of the standpipe that leads there. */
  riser: Riser
  /** Where it is labelled, by its height. */
  labelledAt: number
  /** Sizes at places of the plan, and to which side. */
  sizes: readonly (readonly [Pt, side: Pt])[]
}
const [water, sewage] = risers
/** What stands in the house, drawn at a slant beside the plan. */
const diagrams: readonly DiagramOf[] = [
  {
    ...{ systems: [COLD, HOT], middle: [18_480, 8000], riser: water, labelledAt: 0 },
    sizes: [
      [
        [7400, 7400],
        [-1, -1],
      ],
      [
        [7530, 6650],
        [1, 1],
      ],
      [
        [8300, 6180],
        [0, -1],
      ],
      [
        [8300, 6310],
        [0, 1],
      ],
      [
        [9420, 5600],
        [-1, -1],
      ],
      [
        [9260, 5600],
        [1, 1],
      ],
      [
        [9900, 4290],
        [0, -1],
      ],
      [
        [9900, 4140],
        [0, 1],
      ],
    ],
  },
  {
    ...{ systems: [SEWAGE], middle: [18_000, -1200], riser: sewage, labelledAt: 2 },
    sizes: [
      [
        [7860, 7400],
        [-1, -1],
      ],
      [
        [8150, 7400],
        [0, 1],
      ],
    ],
  },
]
const isInBath = (pipe: DbWaterPipe) =>
  pipe.getPoints().every(({ x, y }) => x > 7200 && x < 9600 && y < 9000 && y > 6000)
const isInside = (pipe: DbWaterPipe) => pipe.getPoints().every(({ x, y }) => x > 0 && x < 12_600 && y > 0 && y < 9000)

const drawDiagrams: Draw = async (t) => {
  const { drawing } = t
  const all = drawing.getModelsByTypeName(WaterType.WATER_PIPE) as DbWaterPipe[]
  await loadSymbols(drawing, diagramSymbols(all))
  for (const { systems, middle, riser, labelledAt } of diagrams) {
    const params = { ...slant, categoryies: [...systems] }
    const shown = shownIn(systems, t)
    const records = diagramRecords(shown, projectionOf(shown, params, at(middle)), { drawing, params, ratio: RATIO })
    for (const { typeName, ...record } of records) {
      const { customedProps } = record as { customedProps?: object }
      const own = typeName === WaterType.WATER_PIPE && { customedProps: { ...customedProps, labelPipeDim: false } }
      t.newEntity(typeName, { ...newEntityAttrs(drawing), ...record, ...own })
    }
    const { system, diameter } = riser
    const [x, y] = inDiagram(riser.at, labelledAt, projectionOf(shown, params, at(middle)))
    const layerId = layerOf(PipelineLayerCategories.DIMENSION, system, t)
    t.newEntity('standpipeDimension', {
      ...{ ...newEntityAttrs(drawing), ...(layerId && { layerId }) },
      customedProps: {
        ...{ ...riserLabel(system, t), standpipeNumber: '1', pipeDiameter: diameter },
        ...{ startPoint: { x, y }, turnPoint: { x: x + 300, y: y + 300 }, endPoint: { x: x + 600, y: y + 300 } },
      },
    })
  }
}
const slant = { scaleX: 1, scaleY: 0.7, angle: 135, markRiser: false, dimension: 'riserMask' as const }
const inDiagram = ([x, y]: Pt, height: number, projection: Projection): Pt => {
  const point = project({ x, y }, height, projection)
  return [point.x, point.y]
}
const shownIn = (systems: readonly PipelineKind[], { drawing }: BatchRequestTransaction): DbWaterPipe[] => {
  const all = (drawing.getModelsByTypeName(WaterType.WATER_PIPE) as DbWaterPipe[]).filter(isPlanPipe)
  return pipesShown(all, { ...slant, categoryies: [...systems] }).filter(systems[0] === SEWAGE ? isInBath : isInside)
}
const labelDiagrams: Draw = (t) => {
  for (const { systems, middle, sizes: told } of diagrams) {
    const shown = shownIn(systems, t)
    const projection = projectionOf(shown, { ...slant, categoryies: [...systems] }, at(middle))
    for (const [place, [x, y]] of told) {
      const foot = inDiagram(place, pipeAt(place, t, systems).heightAt(at(place)), projection)
      labelSize(foot, [foot[0] + 100 * x, foot[1] + 100 * y], t)
    }
  }
}

export default {
  ratio: RATIO,
  base: drawPlan,
  steps: [pipes, drawRisers, fixtures, drawWells, labels, drawNotes, drawDiagrams, labelDiagrams],
}
