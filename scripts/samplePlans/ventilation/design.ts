import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { getLayerId } from '#database/layers/layers.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import { midPoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { defaultParams } from '#common/program/paramFields.ts'
import { drawingFields } from '#plugins/hvac/commands/ducts/ductFields.ts'
import { DuctPlanner, placeAt } from '#plugins/hvac/commands/ducts/layout.ts'
import { storeFitting } from '#plugins/hvac/commands/fittings/plans.ts'
import { placedVentFields, ventRecord } from '#plugins/hvac/commands/vents/ventParams.ts'
import { HvacType, LayerCategory, type SystemName, VentFolderEnum } from '#plugins/hvac/names.ts'
import { type DbAirDuct, isDbAirDuct, isPtOnDuct } from '#plugins/hvac/objects/ducts/airDuct.ts'
import { ductLayer, ductLayerIds } from '#plugins/hvac/objects/ducts/look.ts'
import { airValveScale } from '#plugins/hvac/objects/valves/airValve.ts'
import { valveContent } from '#plugins/hvac/objects/valves/content.ts'
import { ventTexts } from '#plugins/hvac/objects/vents/texts.ts'
import { createLayer, getAirDuctSetting, getPipelineLayer } from '#plugins/hvac/settings/ductSetting.ts'
import { readable } from '#plugins/shared/labels/lineLabel.ts'
import { symbolIdOf } from '#server/library/systemLibrary.ts'
import { drawPlan } from '#server/sample/ventilation/drawing.ts'
import { at, type Draw } from '../step.ts'

type Pt = readonly [x: number, y: number]
const RATIO = 50
const LETTERS = 2.5 * RATIO
/** Metres: the middle of all ducts. */
const LEVEL = 2.75
const [SUPPLY, EXHAUST, FRESH] = ['送风', '排风', '新风'] as const

// ----- ducts -----

interface Duct {
  from: Pt
  to: Pt
  size: readonly [width: number, height: number]
  volume: number
  system?: SystemName
}

const HALL = 5230
/** The unit stands at the end of the hall, and the main duct leads from it through the hall. */
const unit = { from: 10_700, to: 12_400 }
const ducts: readonly Duct[] = [
  { from: [2200, 7600], to: [2200, 1400], size: [200, 150], volume: 150 },
  { from: [unit.from, HALL], to: [7700, HALL], size: [400, 200], volume: 900 },
  { from: [7700, HALL], to: [4800, HALL], size: [320, 200], volume: 500 },
  { from: [4800, HALL], to: [2200, HALL], size: [250, 200], volume: 300 },
  { from: [5900, HALL], to: [5900, 1400], size: [200, 150], volume: 200 },
  { from: [9950, HALL], to: [9950, 1400], size: [200, 150], volume: 250 },
  { from: [9950, HALL], to: [9950, 7400], size: [200, 150], volume: 150 },
  { from: [9950, 7400], to: [11_500, 7400], size: [200, 150], volume: 150 },
  { from: [unit.to, HALL], to: [13_200, HALL], size: [400, 200], volume: 900, system: FRESH },
  { from: [9150, 6900], to: [9150, 9700], size: [200, 150], volume: 120, system: EXHAUST },
]

/** As the command draws one between two clicks, with the fittings that follow from it. */
const drawDuct =
  ({ from, to, size: [width, height], volume: airVolume, system = SUPPLY }: Duct): Draw =>
  (t) => {
    const { drawing } = t
    const values = { lineType: system, width, height, airVolume, centerLineElevation: LEVEL }
    const params = { ...defaultParams(drawingFields), ...values }
    const [start, end] = [at(from), at(to)]
    const planner = new DuctPlanner(drawing, params)
    const layout = planner.lay(start, end, placeAt(start, LEVEL, drawing), placeAt(end, LEVEL, drawing))
    if (typeof layout === 'string') throw new Error(`${from} to ${to}: ${layout}`)
    const { grown, fittings, replaced } = layout
    for (const fitting of replaced) t.destroyEntity(fitting)
    if (grown) {
      grown.setByGeoLine(new GeoLine(layout.start, layout.end))
      t.updateEntity(grown)
    }
    const { layerId, ...lines } = ductLayerIds(system, LayerCategory.side, t)
    const { horizontalOffset: _, ...props } = params
    const own =
      grown ??
      t.newEntity<DbAirDuct>(HvacType.AIR_DUCT, {
        ...{ ...newEntityAttrs(drawing), layerId },
        customedProps: { ...props, ...lines, start: layout.start, end: layout.end },
      })
    for (const fitting of fittings) storeFitting(t, fitting, own)
  }

/** What is left of the air behind each branch of the main duct. */
const left: readonly (readonly [Pt, volume: number])[] = [
  [[8600, HALL], 500],
  [[7000, HALL], 500],
  [[5400, HALL], 300],
  [[3500, HALL], 300],
]
const tellVolumes: Draw = (t) => {
  for (const [place, airVolume] of left) {
    const duct = ductAt(place, t)
    duct.write({ airVolume })
    t.updateEntity(duct)
  }
}

const ductAt = (place: Pt, { drawing }: BatchRequestTransaction): DbAirDuct => {
  const found = (drawing.getModelsByTypeName(HvacType.AIR_DUCT) as DbAirDuct[]).find(
    (duct) => isDbAirDuct(duct) && isPtOnDuct(duct, at(place)),
  )
  if (!found) throw new Error(`There is no duct at ${place}`)
  return found
}

// ----- dampers and vents -----

const symbol = (folder: string, name: string) => symbolIdOf('hvac', folder, name)
const DAMPER = '风量调节阀'
const damper = symbol('布置阀门', DAMPER)
const dampers: readonly Pt[] = [
  [9400, HALL],
  [2200, 6700],
  [2200, 4150],
  [5900, 4150],
  [9950, 4150],
  [9950, 6600],
]

const drawDamper =
  (place: Pt): Draw =>
  async (t) => {
    const { drawing } = t
    await loadSymbols(drawing, [damper])
    const duct = ductAt(place, t)
    const { width, height = 0, lineType: system } = duct.customedProps
    const airDuctId = duct.selId
    const props = {
      ...{ system, name: DAMPER, length: 250, width, height, elevation: LEVEL, airDuctWithSideLine: true },
      ...{ code: '', isCode: false, ends: [{ airDuctId }, { airDuctId }] },
    }
    const layerId = createLayer(drawing, getPipelineLayer(system, LayerCategory.AirValve, drawing), t)
    const look = { ...newEntityAttrs(drawing), ...(layerId && { layerId }) }
    const own = { position: at(place), rotate: toDegree(directionAngle(duct.start, duct.end)) }
    const letters = { ...look, textStyleId: queueTextStyle(t, _VCH_DIM).selId, fontSize: LETTERS }
    t.newEntity(HvacType.AIR_VALVE, {
      ...{ ...look, ...own, symbolId: damper, ...airValveScale(props), customedProps: props },
      nestedEntities: valveContent(props, own, letters, t),
    })
  }

interface Vent {
  at: Pt
  volume: number
  size: readonly [length: number, width: number]
  text: 'left' | 'right' | 'up' | 'below'
  system?: SystemName
}
const vents: readonly Vent[] = [
  { at: [2200, 7350], volume: 150, size: [300, 300], text: 'right' },
  { at: [2200, 1650], volume: 150, size: [300, 300], text: 'right' },
  { at: [5900, 1650], volume: 200, size: [300, 300], text: 'right' },
  { at: [9950, 1650], volume: 250, size: [300, 300], text: 'right' },
  { at: [11_250, 7400], volume: 150, size: [300, 300], text: 'up' },
  { at: [9150, 7150], volume: 120, size: [200, 200], text: 'left', system: EXHAUST },
]
const diffuser = symbol('布置风口/方形风口', '方形散流器')
const grille = symbol('布置风口/方形风口', '方形回风口')

const drawVents: Draw = async (t) => {
  const { drawing } = t
  await loadSymbols(drawing, [diffuser, grille])
  for (const {
    at: place,
    volume: ventAirVolume,
    size: [length, width],
    text,
    system = SUPPLY,
  } of vents) {
    const symbolId = system === EXHAUST ? grille : diffuser
    const values = { symbolId, system, length, width, ventAirVolume, textPosition: text, parent: VentFolderEnum.SQUARE }
    const { typeName, ...vent } = ventRecord({ ...defaultParams(placedVentFields), ...values })
    const layerId = createLayer(drawing, getPipelineLayer(system, VentFolderEnum.SQUARE, drawing), t)
    const look = { ...newEntityAttrs(drawing), ...(layerId && { layerId }) }
    const letters = { ...look, textStyleId: queueTextStyle(t, _VCH_DIM).selId, fontSize: LETTERS }
    const own = { position: at(place), rotate: 0 }
    const nestedEntities = ventTexts(drawing, vent.customedProps, own, letters)
    t.newEntity(typeName, { ...look, ...own, ...vent, nestedEntities })
  }
}

// ----- sizes and heights -----

const labelled: readonly Pt[] = [
  [8600, HALL],
  [7000, HALL],
  [3500, HALL],
  [2200, 3000],
  [5900, 3000],
  [9950, 3000],
  [9150, 8300],
]

/** As the command labels whole ducts. */
const drawLabels: Draw = (t) => {
  const { drawing } = t
  for (const place of labelled) {
    const duct = ductAt(place, t)
    const { dimensionSetting } = getAirDuctSetting(drawing)
    const { position: _, textHeight: _height, arrowSize, distance: gap, ...shown } = dimensionSetting
    const layer = ductLayer(duct.customedProps.lineType, LayerCategory.dimension, drawing)
    const label = t.newEntity(HvacType.CUSTOM_AIR_DUCT_DIMENSION, {
      ...{
        ...newEntityAttrs(drawing),
        layerId: getLayerId(drawing, layer, t),
        position: midPoint(duct.start, duct.end),
      },
      rotate: readable(toDegree(directionAngle(duct.start, duct.end)), 0),
      customedProps: {
        ...{ ...shown, type: 'text', airDuctId: duct.selId, gap, layout: 0, side: 1 },
        ...{ textHeight: LETTERS / RATIO, arrowSize: Number(arrowSize), drawingRatio: RATIO },
      },
    })
    duct.write({ automaticDimensionId: label.selId })
    t.updateEntity(duct)
  }
}

// ----- the unit -----

const sections = [
  ['混合段', 'Mixing', 425],
  ['初效过滤段', 'Filter', 425],
  ['表冷段', 'Cooling', 425],
  ['加热段', 'Heating', 425],
] as const

const drawUnit: Draw = async (t) => {
  const { drawing } = t
  const symbolData = sections.map(([name, shown, length], i) => ({
    ...{ name: shown, length, width: 800, height: 500, isTurnPoint: false, number: i + 1 },
    symbolId: symbol(`空气机组/组合式空调机组/${name}`, name),
  }))
  await loadSymbols(
    drawing,
    symbolData.map(({ symbolId }) => symbolId),
  )
  const layerId = createLayer(drawing, getPipelineLayer(SUPPLY, LayerCategory.device, drawing), t)
  const look = { style: '2', showDescription: false, descriptionInformation: '' }
  for (const [place, isSide] of [
    [[unit.from, HALL - 400], false],
    [[17_000, 6200], true],
  ] as const)
    t.newEntity(HvacType.AIR_UNIT, {
      ...{
        ...newEntityAttrs(drawing),
        ...(layerId && { layerId }),
        position: at(place),
        rotate: 0,
        sx: 1,
        sy: 1,
        sz: 1,
      },
      customedProps: {
        ...{ symbolData: isSide ? symbolData : symbolData.toReversed(), isMirror: false },
        params: { ...look, elevation: isSide, topview: !isSide, showSize: false },
      },
    })
}

export default {
  ratio: RATIO,
  base: drawPlan,
  steps: [...ducts.map(drawDuct), tellVolumes, ...dampers.map(drawDamper), drawVents, drawLabels, drawUnit],
}
