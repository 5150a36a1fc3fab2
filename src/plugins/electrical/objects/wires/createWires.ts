import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { paperRatio } from '#commands/draw/paperRatio.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { gripPoints } from '#geometry/polyline/items.ts'
import { itemLength } from '#geometry/polyline/segments.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { currentWireLayer, followsLayer, wireLayerId, wireLayerOf } from '../../settings/wireSetting.ts'
import { besideWire, divideWire } from './crossings.ts'
import { layAcross } from './layering.ts'
import { ledToDevices, partedByDevices } from './meetingDevices.ts'
import { isWired } from './wiredEntity.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from './planeWiring.ts'
import {
  ConnectionType,
  defaultWire,
  getCustomedPropsBySetWireDimension,
  type WireProps,
  WiringPosition,
} from './props.ts'

/** A wire to be laid. */
export interface WireSegment
  extends Partial<Pick<WireProps, 'loopNumber' | 'wiringPosition' | 'connectionType' | 'wiringName'>> {
  /** Its pieces, or its two ends when it is straight. */
  path: readonly PolylineItem[] | readonly [Point, Point]
  /** Such as "照明"; without one it lies on the layer on which wires are drawn at present. */
  category?: string
}

/** Places of devices are worked out anew for each wire. */
const SAME_WAY = 1e-3

const isItem = (part: Point | PolylineItem): part is PolylineItem => 'startPoint' in part

/** The pieces of a segment without those that have no length. */
function piecesOf({ path }: WireSegment, width: number): PolylineItem[] {
  const [first, second] = path
  const items: readonly PolylineItem[] = isItem(first)
    ? (path as readonly PolylineItem[])
    : [{ type: 'line', startPoint: first, endPoint: second as Point, startWidth: 0, endWidth: 0 }]
  return items
    .filter((item) => !samePoint(item.startPoint, item.endPoint) || itemLength(item) > 1)
    .map((item) => ({ ...item, startWidth: width, endWidth: width }))
}

/** Dashes and letters are as large on paper as their line type says, whatever the drawing multiplies it by. */
export const dashScale = (drawing: DbDrawing): number => paperRatio(drawing) / (drawing.systemVariable.ltscale || 1)

/**
 * Lays wires one after the other: each on the layer of its kind, from device to device, over or under those that it
 * crosses, and none on its like. Everything belongs to the step of the transaction. Answers the new ones.
 */
export function createWires(segments: readonly WireSegment[], transaction: BatchRequestTransaction): DbPlaneWiring[] {
  return segments.flatMap((segment) => createWire(segment, transaction))
}

function createWire(segment: WireSegment, transaction: BatchRequestTransaction): DbPlaneWiring[] {
  const { drawing } = transaction
  const { category, wiringPosition = WiringPosition.over, connectionType = ConnectionType.atDevices } = segment
  const layer = category === undefined ? currentWireLayer(drawing) : wireLayerOf(category, drawing)
  const ratio = paperRatio(drawing)
  const dataArray = piecesOf(segment, (Math.max(0, layer.lineWeight) / 100) * ratio)
  if (!dataArray.length) return []
  const { loopNumber = layer.loopNumber, wiringName = defaultWire.wiringName } = segment
  const own = { ...defaultWire, loopNumber, wiringName, wiringPosition, connectionType, drawingRatio: ratio, dataArray }
  const isFollowing = followsLayer()
  const customedProps = isFollowing ? getCustomedPropsBySetWireDimension(own, layer.dimesion, true) : own
  const wire = drawing.createNormalEntity<DbPlaneWiring>(ElecObjectNameEnum.PLANE_WIRING, {
    ...newEntityAttrs(drawing),
    ...{ layerId: wireLayerId(layer, transaction), lineTypeScale: dashScale(drawing), customedProps },
  })
  const ways = connectionType === ConnectionType.atDevices ? waysToDevices(wire, transaction) : [wire.pieces]
  const missing = ways.filter((way) => !isThereAlready(wire, way, transaction))
  if (!missing.length) return []
  const parts = divideWire(transaction.newEntityByDbModel(wire), missing, transaction)
  for (const part of parts) layAcross(part, transaction)
  return parts
}

/** Whether a wire of the same kind, layer and loop takes exactly a way, from whichever end. */
function isThereAlready(wire: DbPlaneWiring, pieces: PolylineItem[], transaction: BatchRequestTransaction): boolean {
  const { wiringName, loopNumber } = wire.customedProps
  const way = gripPoints(pieces)
  return besideWire(wire, transaction).some((other) => {
    if (!isDbPlaneWiring(other) || other.layer !== wire.layer) return false
    if (other.customedProps.wiringName !== wiringName || other.customedProps.loopNumber !== loopNumber) return false
    const points = gripPoints(other.pieces)
    const isAlong = (row: readonly Point[]) => row.every((point, i) => samePoint(point, way[i], SAME_WAY))
    return points.length === way.length && (isAlong(points) || isAlong(points.toReversed()))
  })
}

/** Leads the ends of a wire to the edges of devices, and takes it out of those through which it runs. */
export function meetDevices(wire: DbPlaneWiring, transaction: BatchRequestTransaction): DbPlaneWiring[] {
  const ways = waysToDevices(wire, transaction)
  return ways.length > 1 ? divideWire(wire, ways, transaction) : [wire]
}

/** The same for a wire that may not be laid yet: what becomes of it. */
function waysToDevices(wire: DbPlaneWiring, transaction: BatchRequestTransaction): PolylineItem[][] {
  const devices = besideWire(wire, transaction).filter(isWired)
  if (!devices.length) return [wire.pieces]
  wire.setPieces(ledToDevices(wire.pieces, devices))
  const parts = partedByDevices(wire.pieces, devices, (entity) => wire.intersectWith(entity))
  return parts.length > 1 ? parts : [wire.pieces]
}
