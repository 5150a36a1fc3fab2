/*
 * Keeps the soft connections of fans where their fans want them. Each commit's changes yield the
 * fans concerned, either changed themselves or named by a changed connection; their connections
 * are then laid anew, and missing ones may be made. A connection knows its fan by fanId and its
 * side by fanPort, while the fan holds no list, so connections are searched for by place or by
 * type.
 */
import { equal } from '#common/objects.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { entitiesIn, entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { isNamed, linked } from '#plugins/shared/lines/contacts.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { HvacType } from '../../names.ts'
import type { DbAirValve } from '../valves/airValve.ts'
import type { DbFan } from './fan.ts'

/**
 * Compares the type name because DbFan is imported here as a type only: fan.ts imports this
 * module, and instanceof would close the circle.
 */
const isFan = (entity: DbEntity | undefined): entity is DbFan => entity?.typeName === HvacType.FAN
const isConnection = (entity: DbEntity): entity is DbAirValve =>
  entity.typeName === HvacType.AIR_VALVE && !!(entity as DbAirValve).props.fanId

/** The soft connections that the drawing holds, where they were before the step. */
export function connectionsOf(fan: DbFan): DbAirValve[] {
  // A small box about each expected position is searched. One connection may turn up in both
  // boxes, hence the set below.
  const near = [0, 1].flatMap((port) => {
    const { position } = fan.connectionAt(port, fan.originAttrs ?? fan.attrs)
    return entitiesIn(fan.drawing, fan.parentId, boxAbout(position, 1))
  })
  return [...new Set(near)].filter(isConnection).filter((one) => !one.isDestroyed() && isOf(fan, one))
}
const isOf = (fan: DbFan, { props }: DbAirValve) => isNamed([props.fanId as string], fan)

/**
 * Runs before every commit after fans have found their places: their soft connections are laid at them and go with them.
 * One that was erased by itself comes back when its fan is changed.
 */
export function followFans(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems } = changes
  const changed = [createItems, updateItems].flatMap((items) => [...items.values()] as DbEntity[])
  // What the step makes or moves is in no index yet.
  const moved = changed.filter(isConnection).filter((one) => !one.isDestroyed())
  // A connection moved on its own brings in its fan, and so is laid back at its place.
  const fans = new Set([...changed, ...moved.map((one) => linked(one, one.props.fanId))].filter(isFan))
  const all = (fan: DbFan) => new Set([...connectionsOf(fan), ...moved.filter((one) => isOf(fan, one))])
  const gone = [...destroyItems.values()] as DbEntity[]
  for (const fan of gone.filter(isFan)) for (const connection of all(fan)) changes.destroyEntity(connection)
  for (const fan of fans) {
    if (fan.isDestroyed()) continue
    const connections = all(fan)
    for (const connection of connections) lay(changes, fan, connection)
    const isStripped = gone.some((one) => isConnection(one) && isOf(fan, one))
    // A fan made in this step isn't completed here, nor one that has just lost a connection, which
    // would otherwise return in the very step that erased it. Only an explicit false in isStep
    // holds completion back; undefined counts as a step.
    if (!createItems.has(fan.cid) && connections.size < 2 && !isStripped && changes.isStep !== false)
      complete(changes, fan)
  }
}

function complete(changes: PendingChanges, fan: DbFan): void {
  const { drawing, parentId: parent_id, props } = fan
  // One that a colleague has moved may lie elsewhere.
  const own = entitiesOfType(drawing, HvacType.AIR_VALVE)
    .filter(isConnection)
    .filter((one) => isOf(fan, one))
  for (const port of [0, 1]) {
    if (own.some((one) => one.props.fanPort === port)) continue
    const { customedProps, ...record } = fan.connectionAt(port)
    // The new connection shares the layer of the one that is left. Without one the key is omitted
    // altogether.
    const layerId = own[0]?.attrs.layerId
    const made = drawing.createNormalEntity(HvacType.AIR_VALVE, {
      ...{ parent_id, ...record, ...(layerId && { layerId }) },
      customedProps: { ...customedProps, height: props.height, fanId: fan.selId },
    })
    changes.newEntityByDbModel(made)
  }
}

function lay(changes: PendingChanges, fan: DbFan, connection: DbAirValve): void {
  const { attrs, props } = connection
  const { customedProps, symbolId, ...place } = fan.connectionAt(props.fanPort ?? 0)
  // The fan dictates place, scale, system, elevation, length and width; other props of the
  // connection, such as fanId, stay. Without a symbol chosen at the fan it keeps its own.
  const next = {
    ...{ ...attrs, ...place, ...(symbolId && { symbolId }) },
    customedProps: { ...props, ...customedProps },
  }
  // An unchanged connection must not be reported as updated, or every commit that touches its fan
  // would change it too.
  if (equal(next, attrs)) return
  connection.replaceAttrs(next)
  connection.updateAnos()
  changes.updateEntity(connection)
}
