/*
 * Brings connection lines and the devices on them into agreement before a commit, starting from
 * the created, updated and destroyed items of the pending changes. Devices that nobody placed in
 * this step are first carried along with reshaped lines, then `joinLines` cuts and joins the
 * lines, and last the concerned devices get their lines and the touched lines their devices.
 * `joinLines` works through two sets of callbacks, one for handling lines and one for the points
 * that divide them. The callbacks fill `added` and `parted`, which the last phase reads, so the
 * order of the phases matters.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint, sub } from '#geometry/base/vec.ts'
import { type Axis, endPoint } from '../joints/axis.ts'
import { carryAlong } from '../joints/carrying.ts'
import { type Dividers, type JointKind, joinLines, type Place } from '../joints/joinLines.ts'
import { JOINT, type NearbyLines } from '../joints/nearby.ts'
import { type ConnectionLine, type Device, isConnectionLine, isDevice, isNamed } from './contacts.ts'
import { isLeftBehind, isOutgrown, isTornAside, keepWithin, lineOfLabel } from './labelled.ts'
import { NearbyDevices } from './nearbyDevices.ts'

type Items = ReadonlyMap<string, unknown>

/**
 * The guard also narrows the type, so callers get typed lists from maps whose values are unknown.
 */
const listed = <T>(items: Items, isWanted: (object: unknown) => object is T): T[] =>
  [...items.values()].filter(isWanted)

/** The lines from which new ones were cut. */
type Sources = Map<ConnectionLine, ConnectionLine>

interface Reached {
  added: Sources
  /** Those that were cut, and what was cut from them. */
  parted: Set<ConnectionLine>
  /** What somebody has placed in this step. */
  moved: ReadonlySet<Device>
}

/**
 * A line without former properties counts as reshaped. Values are compared by identity, so a joint
 * key that holds a new but equal object counts as changed too.
 */
export function isReshaped({ originAttrs, attrs, jointKeys }: ConnectionLine): boolean {
  const former = originAttrs?.customedProps
  return !former || jointKeys.some((key) => former[key] !== attrs.customedProps?.[key])
}

function lineJoints(changes: PendingChanges, { added, parted, moved }: Reached): JointKind<ConnectionLine> {
  // Makes one new line for each stretch but doesn't shorten `line` itself; both callers do that
  // afterwards, so that the clones are taken while it still has its full length.
  const cutFrom = (line: ConnectionLine, stretches: readonly Axis[]) => {
    parted.add(line)
    return stretches.map((axis) => {
      const piece = line.clone() as ConnectionLine
      piece.status = 'normal'
      piece.keepStretch(axis.start, axis.end)
      piece.setByGeoLine(axis)
      // The piece starts without devices. The last loop of `followLines` gives it those whose
      // `lineIds` name it.
      piece.setDevices([])
      changes.drawing.commitObject(piece)
      // A piece that is cut again leads back to the first line: if B was cut from A and C is then
      // cut from B, C is entered with A. So a source is itself never a piece of this step.
      added.set(piece, added.get(line) ?? line)
      parted.add(piece)
      return piece
    })
  }
  return {
    matches: isConnectionLine,
    formerAxis: (line) => line.formerAxis,
    isReshaped,
    reach: () => 0,
    settledEnd: () => undefined,
    setAxis: (line, axis) => line.setByGeoLine(axis),
    isAlike: (kept, gone) => kept.line.layer === gone.line.layer && kept.line.isAlike(kept.end, gone.line, gone.end),
    merge: (kept, gone) => kept.takeOver(gone),
    // The line whose axis passes nearer to the point is `along`; with `kept` 5 away and `gone` 2
    // away that is `gone`, and on a tie it is `kept`. The other line is shifted first, and both
    // calls are told the nearer one.
    shift(kept, gone, point) {
      const pair = [kept, gone]
      const away = ({ line }: (typeof pair)[number]) => line.axis.getNearest(point).minDist
      const [along, other] = away(kept) <= away(gone) ? pair : pair.toReversed()
      for (const { line, end } of [other, along]) {
        line.shiftEnd(end, point, along.line)
        changes.updateEntity(line)
        // Labels that name the line are drawn back onto it, except those placed in this step,
        // whose position is somebody's choice.
        for (const label of line.getDevices())
          if (label.isLabel && isNamed(label.lineIds, line) && !moved.has(label) && keepWithin(label, line))
            changes.updateEntity(label)
      }
    },
    meets: (line, other, point) => line.typeName === other.typeName && line.canBreakWithOtherLineModel(other, point),
    isOne: (line, other) => line.typeName === other.typeName && line.isOneWith(other),
    // The existing line keeps the first stretch, and with it its identity; the others become new
    // lines. At least one stretch is needed. The result includes the line itself, unlike that of
    // `split`.
    keepOnly(line, [first, ...rest]) {
      const pieces = cutFrom(line, rest)
      line.keepStretch(first.start, first.end)
      line.setByGeoLine(first)
      return [line, ...pieces]
    },
    // Here `rest` holds only the later stretches and must not be empty. If a line from 0 to 1000
    // gets a rest that begins at 400, it keeps 0 to 400 and the pieces take over from there.
    split(line, rest) {
      const pieces = cutFrom(line, rest)
      line.keepStretch(line.axis.start, rest[0].start)
      return pieces
    },
    link: (line, end, next, previous) => line.link?.(end, next, previous),
  }
}

/** What stands on lines and parts them. */
function deviceDividers(
  changes: PendingChanges,
  devices: NearbyDevices,
  moving: readonly ConnectionLine[],
): Dividers<ConnectionLine> {
  const { createItems, updateItems, destroyItems } = changes
  const standing = [...listed(createItems, isDevice), ...listed(updateItems, isDevice)].filter((one) => one.isParting)
  // A moved device counts twice: in `standing` for where it is now, and here for where it was,
  // since the lines at its old place may no longer be parted.
  const left: Place[] = [...listed(updateItems, isDevice), ...listed(destroyItems, isDevice)]
    .filter(({ isParting, originAttrs }) => isParting && originAttrs?.position)
    .map(({ originAttrs, parentId }) => ({ point: originAttrs?.position, parentId }))
  // A line that has become like its neighbour may be one with it, and no longer parts those that it met.
  for (const line of listed(updateItems, isConnectionLine)) {
    // Updated lines whose joint keys are as before, or that have no former axis, leave no places
    // behind.
    const former = isReshaped(line) ? line.formerAxis : undefined
    if (!former) continue
    // So it may where it has left behind what parted the two.
    const { axis, parentId } = line
    const parting = line.getDevices().filter((device) => device.isParting)
    const isParted = (point: Point) =>
      parting.some(({ originAttrs, position }) => samePoint(originAttrs?.position ?? position, point, JOINT))
    // Both former ends are always left. Where a parting device stood at a former end, the new
    // position of that end is added: a line that ran from 0 to 1000 with such a device at 1000,
    // and now ends at 600, yields 0, 1000 and 600.
    const ends = (['start', 'end'] as const).filter((end) => isParted(endPoint(former, end)))
    const places = [former.start, former.end, ...ends.map((end) => endPoint(axis, end))]
    left.push(...places.map((point) => ({ point, parentId })))
  }
  // Gives one pair or none, ready for `flatMap`. The cut lies at the nearest point of the axis,
  // because the device may stand slightly beside the line.
  const cutsBy = (line: ConnectionLine, device: Device): [ConnectionLine, Device['position']][] =>
    device.isParting && device.partsLine(line) ? [[line, line.axis.getNearest(device.position).snapPos]] : []
  return {
    left,
    // Two searches are needed: one from the devices of this step to the lines under them, and one
    // from the lines of this step to devices that may not have changed at all. The same pair can
    // turn up in both.
    cuts: (lines) => [
      ...standing.flatMap((device) => linesUnder(device, lines).flatMap((line) => cutsBy(line, device))),
      ...moving.flatMap((line) =>
        line.isDestroyed() ? [] : devices.on(line).flatMap((device) => cutsBy(line, device)),
      ),
    ],
    isBetween: (spokes, joint) =>
      devices
        .at(joint, spokes[0].line.parentId)
        .some(
          (device) => device.isParting && spokes.some(({ line }) => device.partsLine(line) && device.standsOn(line)),
        ),
  }
}

/**
 * The search by `reach` only finds candidates; the filter then decides which of them really carry
 * the device. An erased device stands on nothing.
 */
const linesUnder = (device: Device, lines: NearbyLines<ConnectionLine>): ConnectionLine[] =>
  device.isDestroyed()
    ? []
    : lines
        .around(device.position, device.reach, device.parentId)
        .filter((line) => line.isMyDevice(device) && device.standsOn(line))

function toldOf(label: Device, lines: NearbyLines<ConnectionLine>): ConnectionLine[] {
  const { drawing, parentId, position, lineIds, reach } = label
  // Wrapped in a function so that the method is still called on the label once it is passed on in
  // a plain object.
  const standsOn = (line: ConnectionLine) => label.standsOn(line)
  const line = lineOfLabel({ entity: label, drawing, parentId, position, lineIds, reach, standsOn }, lines)
  return line ? [line] : []
}

/**
 * Runs before every commit in drawings with such lines or devices, which enter it in `drawing.followers` themselves:
 * divides and joins the lines, and ties every device to those on which it stands.
 */
export function followLines(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems } = changes
  const created = listed(createItems, isConnectionLine)
  const updated = listed(updateItems, isConnectionLine)
  const erased = new Set(listed(destroyItems, isConnectionLine))
  // Must be gathered before the loop below enters carried devices as updates. Taken later, those
  // would pass for devices that somebody placed in this step.
  const moved = new Set([createItems, updateItems].flatMap((items) => listed(items, isDevice)))
  const gone = listed(destroyItems, isDevice)
  if (![created, updated, gone].some((list) => list.length) && !moved.size && !erased.size) return

  for (const line of created) line.takePlacement()
  const reshaped = updated.filter((line) => !line.isDestroyed() && isReshaped(line))
  const isOutrun = (device: Device, line: ConnectionLine): boolean =>
    reshaped.includes(line) && isLeftBehind(device.originAttrs?.position ?? device.position, device.position, line)
  for (const line of reshaped) {
    const former = line.formerAxis
    // What joins it to others stays with them.
    const own = line.getDevices().filter((one) => !moved.has(one) && isNamed(one.lineIds, line) && !one.isParting)
    // Without a former axis there is nothing to measure the movement against, so nothing is
    // carried.
    for (const device of former ? carryAlong(former, line.axis, own) : []) {
      if (isOutrun(device, line)) keepWithin(device, line)
      changes.updateEntity(device)
    }
  }

  const devices = new NearbyDevices(changes)
  const moving = [...created, ...reshaped]
  const added: Sources = new Map()
  const parted = new Set<ConnectionLine>()
  const { joined, lines } = joinLines(changes, {
    ...lineJoints(changes, { added, parted, moved }),
    dividers: deviceDividers(changes, devices, moving),
  })

  const touched = new Set([...joined, ...added.keys(), ...moving])
  // `updateItems` is listed again because carrying and shifting may have entered devices since
  // `moved` was gathered.
  const concerned = new Set([...moved, ...listed(updateItems, isDevice), ...gone])
  for (const line of [...touched, ...listed(destroyItems, isConnectionLine)])
    for (const device of line.getDevices()) concerned.add(device)
  // Devices that lie on a new or reshaped line needn't be known to it yet, so they are also looked
  // up by place.
  for (const line of [...moving, ...added.keys()])
    if (!line.isDestroyed()) for (const device of devices.on(line)) concerned.add(device)

  const under = new Map<ConnectionLine, Device[]>()
  for (const device of concerned) {
    const lineIds = linesOnceOf(device, changes)
    // Ids without an object drop out here. Two ids of which one is gone give a list of one, and
    // the comparison of lengths below takes that as an erased line.
    const former = lineIds.flatMap((id) => (changes.drawing.getObject(id) as DbObject | undefined) ?? [])
    for (const line of [...former, ...linesLeftBy(device)]) if (isConnectionLine(line)) touched.add(line)
    // Checked only after the former lines have entered `touched`, so that an erased device is
    // still removed from their lists in the last loop.
    if (device.isDestroyed()) continue
    if (moved.has(device) && !device.isParting) {
      const line = former.find((one): one is ConnectionLine => isConnectionLine(one) && reshaped.includes(one))
      if (line) goWith(device, line)
    }
    const own = device.isLabel ? toldOf(device, lines) : linesUnder(device, lines)
    // Moved away by hand it stands alone; otherwise it went with its line. What it had parted may be one line again.
    // A colleague may have erased its line meanwhile, which then isn't there at all.
    const isErased = former.length < lineIds.length || former.some((one) => erased.has(one as ConnectionLine))
    const isLeft = !moved.has(device) || isErased
    // A device that had lines and now stands on none is erased with them. If it was moved in this
    // step while all its former lines remain, it stays and gets an empty list. One that never
    // named a line stays as well.
    if (!own.length && lineIds.length && isLeft && !device.isLikePillar()) {
      changes.destroyEntity(device)
      continue
    }
    device.setLines(nearestFirst(device, own, added))
    if (device.isLabel && own.length) {
      const isCut = parted.has(own[0]) && !moved.has(device)
      const former: Point = device.originAttrs?.position ?? device.position
      // A function, so that the border is worked out only if the two cheaper conditions fail.
      const reachesOver = () =>
        reshaped.includes(own[0]) && isOutgrown(former, device.position, device.polygonBorder(), own[0])
      if (isCut || isOutrun(device, own[0]) || reachesOver()) keepWithin(device, own[0])
    }
    for (const line of own) under.set(line, [...(under.get(line) ?? []), device])
    if (device.isChanged) changes.updateEntity(device)
  }

  // `under` adds lines that have gained a device without being touched themselves.
  for (const line of new Set([...touched, ...under.keys()])) {
    if (line.isDestroyed()) continue
    const standing = new Set([...line.getDevices(), ...(under.get(line) ?? [])])
    // What a device names in `lineIds` decides: one that now names other lines is dropped from
    // this line's list, even if it was there before.
    line.setDevices([...standing].filter((one) => !one.isDestroyed() && isNamed(one.lineIds, line)))
    // The pieces were put into the drawing when they were cut, but are entered as new only here,
    // when their devices are known.
    if (added.has(line)) changes.newEntityByDbModel(line)
    else if (line.isChanged) changes.updateEntity(line)
  }
}

/** A step that is done again places things anew: where nothing is there to tie them to, that tells to what they belonged. */
function linesOnceOf(device: Device, { drawing, recalled }: PendingChanges): readonly string[] {
  // The record is asked for only if the device names no lines. A temporary entity is built from it
  // just to read its `lineIds`.
  const record = device.lineIds.length ? undefined : recalled?.(device)
  return record ? drawing.createTempEntity<Device>(device.typeName, record).lineIds : device.lineIds
}

/** Whoever has decided that again may have named others already, or none. */
function linesLeftBy({ drawing, typeName, originAttrs, attrs, lineIds }: Device): (DbObject | undefined)[] {
  // The same properties object as before is taken to mean that the device still names the same
  // lines. Otherwise the lines it no longer names are returned, so that they can drop it.
  if (!originAttrs || originAttrs.customedProps === attrs.customedProps) return []
  const former = drawing.createTempEntity<Device>(typeName, originAttrs).lineIds
  return former.filter((id) => !lineIds.includes(id)).map((id) => drawing.getObject(id))
}

/** It was to go with its line, which was stretched otherwise, or has become too short for that. */
function goWith(device: Device, line: ConnectionLine): void {
  const { formerAxis, axis } = line
  const place: Point | undefined = device.originAttrs?.position
  if (!formerAxis || !place) return
  // A label stays unless it was torn aside. Another device stays if it stands on the reshaped
  // line, or if its former place was out of reach of the former axis, so that it never went with
  // it.
  const stays = device.isLabel
    ? !isTornAside(place, device.position, line)
    : device.standsOn(line) || formerAxis.getNearest(place).minDist > device.reach
  if (stays) return
  // Goes back to its former place first, because `carryAlong` starts from there: a device moved
  // from 500 to 700 is shifted by -200 and then follows the line.
  device.translate?.(sub(place, device.position))
  carryAlong(formerAxis, axis, [device])
  if (isLeftBehind(place, device.position, line)) keepWithin(device, line)
}

/** Of those beside it the lines that it names come first, as it names them, or what was cut from that: the piece beside which it stands. */
function nearestFirst(device: Device, lines: readonly ConnectionLine[], added: Sources): ConnectionLine[] {
  if (lines.length < 2) return [...lines]
  const ranked = lines.map((line) => {
    const place = device.lineIds.findIndex((id) => isNamed([id], line))
    const isOwn = place >= 0 || isNamed(device.lineIds, added.get(line) ?? line)
    // A line that isn't named ranks behind all named ones: with two ids in `lineIds` it gets place
    // 2.
    return {
      line,
      place: place < 0 ? device.lineIds.length : place,
      isOwn,
      away: line.axis.getNearest(device.position).minDist,
    }
  })
  // Own lines come first, then the nearer ones. Distances that differ by no more than `JOINT`
  // count as equal, and then the order in `lineIds` decides.
  ranked.sort((a, b) => {
    if (a.isOwn !== b.isOwn) return a.isOwn ? -1 : 1
    return Math.abs(a.away - b.away) > JOINT ? a.away - b.away : a.place - b.place
  })
  return ranked.map(({ line }) => line)
}
