/*
 * Turns the pipes of a plan, and what stands on them, into records for a slanted diagram. A caller
 * picks the pipes with `pipesShown`, fixes middle and mean height with `projectionOf`, and hands
 * both to `diagramRecords`, which projects each pipe end at its own height. Devices are set at the
 * same share of the drawn pipe, and labels come last because they look for room among all drawn
 * pipes. Nothing here writes to the drawing, so the same records serve preview and commit. Symbols
 * listed by `diagramSymbols` should be loaded before, or devices keep their plan symbols.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { shownName } from '#common/storedNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, midPoint, pointTowards, samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { ArchObjectNameEnum } from '../../../arch/shared/names.ts'
import { positionOn } from '../../../shared/joints/axis.ts'
import { JOINT } from '../../../shared/joints/nearby.ts'
import { DbBaseDevice } from '../../../shared/lines/device.ts'
import { placedAngle } from '../../../shared/pipes/valves/placedValve.ts'
import { labelAt, leaderLike } from '../../../shared/standpipe/labelElsewhere.ts'
import type { StandpipeLabelProps } from '../../../shared/standpipe/labelShape.ts'
import { labelsOf } from '../../../shared/standpipe/linking.ts'
import type { DbStandpipeDimension } from '../../../shared/standpipe/standpipeDimension.ts'
import { WaterType } from '../../names.ts'
import { DbBaseAttachments } from '../../objects/devices/attachments.ts'
import { DbBrokenPipeSymbol } from '../../objects/pipe/brokenSymbol.ts'
import { flowLine, labelBeside } from '../../objects/pipe/label.ts'
import { type WaterPipeProps, withCurve } from '../../objects/pipe/props.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { type DbWsdStandpipe, isWsdStandpipe } from '../../objects/standpipe/wsdStandpipe.ts'
import { type DbNozzle, isDbNozzle } from '../../objects/valve/nozzle.ts'
import { DbValve } from '../../objects/valve/valve.ts'
import type { DiagramParams } from './diagramFields.ts'
import { type Projection, project } from './projection.ts'

/** A plan drawn again at a slant. What comes out are records of new objects, none of which names anything in the plan. */

export interface Diagram {
  /**
   * Asked only for symbols that it already holds.
   */
  drawing: DbDrawing
  params: DiagramParams
  /** How much larger than on paper leaders are drawn. */
  ratio: number
  /** Where sprinklers stand. */
  sprinklerLayer?: string
}

/** Pipes of a diagram are never taken for those of a plan. */
export const isPlanPipe = (entity: unknown): entity is DbWaterPipe =>
  isDbWaterPipe(entity) && !entity.customedProps.systemGeneration

/**
 * Keeps the order of the pipes, which decides the look of a standpipe shared by several. Destroyed
 * pipes are dropped because a caller may hold its selection for a while.
 */
export const pipesShown = (pipes: readonly DbWaterPipe[], { categoryies }: DiagramParams): DbWaterPipe[] =>
  pipes.filter((pipe) => !pipe.isDestroyed() && categoryies.includes(pipe.getCategory()))

/** The middle of the plan is drawn at `place`, by default where it is. */
export function projectionOf(pipes: readonly DbWaterPipe[], params: DiagramParams, place?: Point): Projection {
  // Needs at least one pipe: with none, the mean height would be 0 / 0. Both callers see to that.
  const { minX, minY, maxX, maxY } = mergeBboxArray(pipes.map(({ axis }) => axis.getBbox()))
  const origin = midPoint({ x: minX, y: minY }, { x: maxX, y: maxY })
  // Each pipe counts once, however long it is. Pipes at 1 m and 3 m give 2 m, so one is drawn 1000
  // units below the middle and the other 1000 above.
  const meanHeight = pipes.reduce((sum, { elevation }) => sum + elevation, 0) / pipes.length
  const { scaleX, scaleY, angle } = params
  return { origin, place: place ?? origin, meanHeight, scaleX, scaleY, angle }
}

/** The symbols by which valves, taps and sprinklers are shown there. */
export const diagramSymbols = (pipes: readonly DbWaterPipe[]): string[] => [
  ...new Set(pipes.flatMap((pipe) => pipe.getDevices().flatMap((one) => systemSymbol(one as never) ?? []))),
]
/**
 * Any falsy id counts as none, so `diagramSymbols` drops it and `inDiagram` falls back to the
 * device's own symbol.
 */
const systemSymbol = ({ attrs }: DbEntity): string | undefined => attrs.customedProps?.associateSystemId || undefined

/**
 * Undefined values are left out because the result is spread over default attributes, which they
 * would otherwise wipe out.
 */
function lookOf({ attrs }: DbEntity): object {
  const { layerId, color, lineType, lineWeight, ltScale } = attrs
  const look = { layerId, color, lineType, lineWeight, ltScale }
  return Object.fromEntries(Object.entries(look).filter(([, value]) => value !== undefined))
}

/**
 * For objects whose coordinates all lie in `customedProps`. A spread copies only the outer level,
 * so the records share this one `position`; it must not be changed in place.
 */
const AT_ORIGIN = { position: { x: 0, y: 0 }, rotate: 0, sx: 1, sy: 1, sz: 1 }

/** With its size beside it and its flow, where the plan shows them. */
function pipeBetween(pipe: DbWaterPipe, [from, to]: Ends, changes: Partial<WaterPipeProps>): TemplateRecord {
  // Text and flow line lie where the plan has them, so they are taken out here and made anew along
  // the drawn line.
  const { text, pipeFlowLine, ...props } = pipe.customedProps
  // Links to neighbours in the plan are emptied, and `systemGeneration` is what makes `isPlanPipe`
  // refuse the result later.
  const free = {
    connectIds: [],
    brokenPipeSymbolPairs: [],
    systemGeneration: true,
    modelType: 'SystemDiagram' as const,
  }
  // The clone keeps nested values from being shared with the plan's pipe. `changes` comes last, so
  // a standpipe can replace heights, diameter and type. The curve has to be set before label and
  // flow line, which are placed from `drawn`.
  const drawn = withCurve({ ...structuredClone(props), ...free, slope: 0, ...changes }, new GeoLine(from, to))
  if (text) drawn.text = labelBeside(drawn, text)
  if (pipeFlowLine) drawn.pipeFlowLine = flowLine(drawn)
  return { typeName: pipe.typeName, ...AT_ORIGIN, ...lookOf(pipe), customedProps: { ...drawn } }
}
type Ends = readonly [Point, Point]

/** From its bottom to its top, so pipes of the diagram meet it at their own height. */
function standpipeRecord(standpipe: DbWsdStandpipe, pipe: DbWaterPipe, ends: Ends): TemplateRecord {
  const { bottomElevation, topElevation, diameter, material, type } = standpipe.customedProps
  const heights = { startElevation: bottomElevation, endElevation: topElevation }
  // A standpipe without a material takes that of the pipe, as the key is then left out altogether.
  const own = { ...heights, diameter, type, ...(material && { material }) }
  return pipeBetween(pipe, ends, { ...own, labelPipeDim: false, showPipeFlow: false })
}

/**
 * The diagram symbol is used only once the drawing holds it. Before loading has finished, or after
 * it failed, the device is drawn with `own`.
 */
const inDiagram = (drawing: DbDrawing, device: DbEntity, own: string | undefined) => {
  const wanted = systemSymbol(device)
  // Without a connection it keeps the one that it has in the plan.
  return wanted && drawing.getSymbol(wanted) ? wanted : own
}

function sprinklerRecord(nozzle: DbNozzle, position: Point, { drawing, sprinklerLayer }: Diagram): TemplateRecord {
  const { sx, sy, sz, symbolId } = nozzle.attrs
  const look = { ...lookOf(nozzle), ...(sprinklerLayer && { layerId: sprinklerLayer }) }
  // A sprinkler mirrored in the plan is drawn unmirrored: a scale of -1 becomes 1.
  const size = { sx: Math.abs(sx), sy: Math.abs(sy), sz }
  const customedProps = { scale: size.sx, shieldingLine: false }
  const shown = inDiagram(drawing, nozzle, symbolId)
  return { typeName: WaterType.Device, ...look, ...size, position, rotate: 0, symbolId: shown, customedProps }
}

/**
 * Gives one record, a list, or undefined for what the diagram leaves out; the caller flattens all
 * three. `way` is the direction of the drawn pipe in degrees, and only valves turn with it.
 */
function deviceRecord(device: DbEntity, position: Point, way: number, diagram: Diagram) {
  const { drawing } = diagram
  if (isDbNozzle(device)) return sprinklerRecord(device, position, diagram)
  const { sx, sy, sz, symbolId, customedProps } = device.attrs
  const common = { typeName: device.typeName, ...lookOf(device), sx, sy, sz, position }
  if (device instanceof DbValve) {
    // A valve keeps its symbol in `customedProps`, while attachments below keep theirs in the
    // attributes. The pipe id is emptied because it names a pipe of the plan.
    const props = { ...customedProps, pipeId: '', symbolId: inDiagram(drawing, device, customedProps.symbolId) }
    return { ...common, rotate: placedAngle(way), customedProps: props }
  }
  if (device instanceof DbBaseAttachments) {
    const props = { ...customedProps, pipelineIds: [], angle: 0 }
    return { ...common, rotate: 0, symbolId: inDiagram(drawing, device, symbolId), customedProps: props }
  }
  // Labels and break symbols are left out, and so is whatever is no `DbBaseDevice`.
  return device instanceof DbBaseDevice && !device.isLabel && !(device instanceof DbBrokenPipeSymbol)
    ? plainRecords(device, common, diagram)
    : undefined
}

/** Of its letters on paper. */
const LETTERS = 3.5

/** What has no sign for diagrams is drawn as in the plan, with its name below. */
function plainRecords(device: DbBaseDevice, common: TemplateRecord, { drawing, ratio }: Diagram): TemplateRecord[] {
  const { lineField } = device.constructor as typeof DbBaseDevice
  // Each class names the property that links it to its pipe, and a trailing `[]` marks a list. A
  // field such as `ids[]` becomes `{ ids: [] }`, one such as `id` an emptied single value.
  const free = lineField.endsWith('[]') ? { [lineField.slice(0, -2)]: [] } : { [lineField]: '' }
  const { symbolId, customedProps, position } = device.attrs
  const plain = { ...common, rotate: 0, ...(symbolId && { symbolId }), customedProps: { ...customedProps, ...free } }
  const { description, name } = drawing.getSymbol(symbolId)?.attrs ?? {}
  // The first that is filled wins: number, building name, then description or name of the symbol.
  const called = customedProps.number || customedProps.buildingName || shownName(String(description || name || ''))
  if (!called) return [plain]
  const { x, y } = common.position as Point
  const fontSize = LETTERS * ratio
  // From the position of the device down to its lower edge in the plan, plus one letter height.
  // With the edge 200 below and a ratio of 100, that is 200 + 350 = 550, taken off the y of the
  // new position.
  const below = position.y - device.bbox().minY + fontSize
  const text = { typeName: ObjectNameEnum.MultiText, delta: deltaOf(String(called)), fontSize }
  return [plain, { ...text, ...lookOf(device), position: { x, y: y - below }, alignment: 'middle', verticalMode: 2 }]
}

/** To the side of its beginning on which the fewest pipes run through it; above and at the right when that is free. */
function clearOf(pipes: readonly Ends[], label: StandpipeLabelProps): StandpipeLabelProps {
  const { startPoint, turnPoint, endPoint, fontHeight, drawingRatio } = label
  // One and a half letter heights in drawing units: letters of 3.5 at a ratio of 100 give 525.
  const letters = 1.5 * fontHeight * drawingRatio
  const lines = pipes.map((ends) => new GeoLine(...ends))
  // Mirrors the label about its beginning into four places: as it is, flipped across, flipped
  // down, and both. With the beginning at (0, 0), a turn at (500, 500) flipped across lies at
  // (-500, 500).
  const places = [1, -1].flatMap((up) =>
    [1, -1].map((across) => {
      const at = ({ x, y }: Point): Point => ({
        x: startPoint.x + across * (x - startPoint.x),
        y: startPoint.y + up * (y - startPoint.y),
      })
      const [turn, end] = [turnPoint, endPoint].map(at)
      const beside = (by: number) => new GeoLine({ x: turn.x, y: turn.y + by }, { x: end.x, y: end.y + by })
      // The slanted part of the leader and three lines, under, on and over the text line, stand
      // for the room that the text takes.
      const parts = [new GeoLine(startPoint, turn), beside(-letters), beside(0), beside(letters)]
      // A pipe counts once however often it crosses. Hits within 1 unit of the beginning are
      // ignored, since pipes meeting the standpipe there would count against all four places
      // alike.
      const crossed = lines.filter((line) =>
        parts.some((part) => part.intersectWith(line).some((point) => !samePoint(point, startPoint, 1))),
      )
      return { turnPoint: turn, endPoint: end, crossings: crossed.length }
    }),
  )
  // Sorting is stable, so among equal counts the earliest place wins, and an unflipped label stays
  // when nothing is better.
  const [{ crossings: _least, ...place }] = places.sort((a, b) => a.crossings - b.crossings)
  return { ...label, ...place }
}

/**
 * Undefined when labels are switched off or the standpipe has none. Only its first label is drawn,
 * moved to `at` and then turned to the side with the fewest crossings.
 */
function markRecord(
  standpipe: DbWsdStandpipe,
  at: Point,
  pipes: readonly Ends[],
  { params, ratio }: Diagram,
): TemplateRecord | undefined {
  const label = labelsOf(standpipe)[0]
  if (!params.markRiser || !label) return undefined
  const props = clearOf(pipes, labelAt(label as DbStandpipeDimension, at))
  if (params.dimension === 'riserMask')
    return { typeName: label.typeName, ...AT_ORIGIN, ...lookOf(label), customedProps: { ...props } }
  return { typeName: ArchObjectNameEnum.LeadDimension, ...lookOf(label), ...leaderLike(props, ratio) }
}

/** Pipes first, then what stands on them. Of a standpipe between several pipes the first one gives the look. */
export function diagramRecords(
  pipes: readonly DbWaterPipe[],
  projection: Projection,
  diagram: Diagram,
): TemplateRecord[] {
  const drawn: TemplateRecord[] = []
  const standing: TemplateRecord[] = []
  // A device can stand on several pipes. It is drawn for the first that lists it and skipped for
  // the others.
  const met = new Set<unknown>()
  const shown: Ends[] = []
  const marked: [standpipe: DbWsdStandpipe, at: Point][] = []
  // Ends that coincide within `JOINT` draw nothing, such as a standpipe whose bottom and top are
  // equally high. The record comes from a function so that it is not even built then.
  const draw = (ends: Ends, recordOf: () => TemplateRecord) => {
    if (samePoint(...ends, JOINT)) return
    drawn.push(recordOf())
    shown.push(ends)
  }
  for (const pipe of pipes) {
    const { axis } = pipe
    // Each end has its own height, so a sloping pipe also slopes in the diagram.
    const [from, to] = [axis.start, axis.end].map((end) => project(end, pipe.heightAt(end), projection))
    draw([from, to], () => pipeBetween(pipe, [from, to], {}))
    // Measured between projected points, as the slant changes the direction that the pipe has in
    // the plan.
    const way = toDegree(directionAngle(from, to))
    for (const device of pipe.getDevices() as unknown as DbEntity[]) {
      if (met.has(device)) continue
      met.add(device)
      const { position } = device.attrs
      if (isWsdStandpipe(device)) {
        const { bottomElevation, topElevation } = device.customedProps
        // One position at two heights: from 0 m to 4 m gives a vertical line of 4000 units.
        const [bottom, top] = [bottomElevation, topElevation].map((height) => project(position, height, projection))
        draw([bottom, top], () => standpipeRecord(device, pipe, [bottom, top]))
        marked.push([device, bottom])
        continue
      }
      // A valve 1000 along a pipe of 4000 has the share 0.25 and lands a quarter of the way along
      // the drawn pipe, whatever its length there. Clamping keeps devices that stand past an end
      // on the pipe.
      const share = Math.min(1, Math.max(0, positionOn(axis, position)))
      const at = pointTowards(from, to, share * distance(from, to))
      standing.push(...[deviceRecord(device, at, way, diagram) ?? []].flat())
    }
  }
  // Done after the loop, since pipes later in the list can also cross a label.
  const marks = marked.flatMap(([standpipe, at]) => markRecord(standpipe, at, shown, diagram) ?? [])
  return [...drawn, ...standing, ...marks]
}
