import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { ArchType } from '../../../shared/names.ts'
import { Attachments } from './attachments.ts'
import { fittedFlight, joinedFlight, joinedPanel, meets, panelPlace, panelType } from './joints.ts'
import { type FlightEnd, ownLanding } from './outline.ts'
import { type DbSectionPart, type Flight, isFlight, isPanel, isPart, type Panel, type Part } from './sectionPart.ts'
import { type FlightProps, isCutFlight, type PanelProps, StaircaseConnectTypeEnum } from './sectionProps.ts'

/**
 * Flights and landings of a section name each other. A flight that was seen names what stands at its ends, a landing its
 * flight; a cut flight, which brings its own landings, is only named.
 */
const ends: readonly FlightEnd[] = ['foot', 'top']
const otherEnd = (end: FlightEnd): FlightEnd => (end === 'foot' ? 'top' : 'foot')
const slotOf = (end: FlightEnd): 0 | 1 => (end === 'foot' ? 0 : 1)

const { LEFT_BOTTOM, RIGHT_BOTTOM } = StaircaseConnectTypeEnum
const endAt = ({ customedProps: { stairConnectType: type } }: Panel): FlightEnd =>
  type === LEFT_BOTTOM || type === RIGHT_BOTTOM ? 'foot' : 'top'

const names = (part: Part, slot: number, other: DbObject): boolean => {
  const name = part.customedProps.connectIds[slot]
  return Boolean(name) && (name === other.id || (other.hasCid && name === other.cid))
}

/** All parts that stand beside one: in the model, on its sheet, in its block. */
function partsBeside(part: Part, more: readonly Part[] = []): Part[] {
  const { drawing, parentId } = part
  const owner = parentId && parentId !== drawing.id ? drawing.getObject(parentId) : undefined
  const stored = owner
    ? ((owner as { entities?(): DbEntity[] }).entities?.() ?? [])
    : [ArchType.SECTION_STAIRCASE, ArchType.SECTION_PANEL].flatMap((type) => drawing.getModelsByTypeName(type))
  const all = new Set([...stored.filter(isPart), ...more])
  // What is inside a block that is being edited has nothing to do with what lies around it.
  const isOpen = (one: Part) => !drawing.blockEditing?.shuts(one)
  return [...all].filter((one) => one.parentId === parentId && !one.isDestroyed() && isOpen(one))
}

/** What is joined to an end of a flight, whichever of them knows it. */
function partnersAt(flight: Flight, end: FlightEnd, beside: readonly Part[]): Part[] {
  return beside.filter((other) => {
    if (other === flight) return false
    if (names(flight, slotOf(end), other)) return true
    return isFlight(other)
      ? names(other, slotOf(otherEnd(end)), flight)
      : names(other, 0, flight) && endAt(other) === end
  })
}

/** Everything that is joined to a flight, and the rails and hatches of the whole stair. */
export function joinedParts(flight: Flight): DbEntity[] {
  const beside = partsBeside(flight)
  return [...ends.flatMap((end) => partnersAt(flight, end, beside)), ...new Attachments(beside).of(flight)]
}

// ----- after a step -----

const formerProps = <P extends FlightProps | PanelProps>(part: DbSectionPart<P>): P | undefined =>
  part.originAttrs?.customedProps

function write<P extends FlightProps | PanelProps>(part: DbSectionPart<P>, customedProps: P): void {
  part.replaceAttrs({ ...part.attrs, customedProps })
}

const shapeOf = ({ customedProps, rotate }: Part['attrs']): string => {
  const { connectIds: _links, ...shape } = customedProps
  return JSON.stringify([rotate, shape])
}
const isReshaped = ({ originAttrs, attrs }: Part): boolean => !originAttrs || shapeOf(originAttrs) !== shapeOf(attrs)

/** Somebody put it elsewhere, and not only what it is joined to. */
function isPlaced({ originAttrs, attrs }: Part): boolean {
  if (!originAttrs || originAttrs.rotate !== attrs.rotate) return true
  const [before, now] = [originAttrs.customedProps, attrs.customedProps] as [FlightProps, FlightProps]
  return !samePoint(before.position, now.position) || before.direction !== now.direction
}

class StairStep {
  private readonly created: ReadonlySet<DbObject>
  /** Whose shape has changed, by the user or by following others. */
  private readonly changed: Set<Part>
  /** Queued in their old shape, as when two people have changed a stair at once: then parts may have come apart. */
  private readonly same: readonly Part[]
  private readonly gone: readonly Part[]
  private readonly queued = new Set<Part>()
  private readonly besideOf = new Map<string | undefined, Part[]>()

  constructor(private readonly changes: PendingChanges) {
    const { createItems, updateItems, destroyItems } = changes
    this.gone = [...destroyItems.values()].filter(isPart)
    this.created = new Set(createItems.values())
    const present = [...createItems.values(), ...updateItems.values()].filter(isPart)
    const [changed, same] = [true, false].map((is) =>
      present.filter((part) => !part.isDestroyed() && isReshaped(part) === is),
    )
    this.changed = new Set(changed)
    this.same = same
  }

  private beside(part: Part): Part[] {
    const { parentId } = part
    const known = this.besideOf.get(parentId)
    if (known) return known
    const all = partsBeside(part, [...this.changed])
    this.besideOf.set(parentId, all)
    return all
  }

  run(): void {
    const { changed, gone, same, changes, queued } = this
    if (!changed.size && !gone.length && !same.length) return
    this.fitLandings()
    this.follow()
    if (!changed.size && !gone.length) return
    const beside = new Set([...changed, ...gone].flatMap((part) => this.beside(part)))
    for (const part of beside)
      if (isFlight(part) && !part.locked && !isCutFlight(part.customedProps)) this.linkFlight(part)
    for (const part of beside) if (isPanel(part) && !part.locked && !part.isDestroyed()) this.linkPanel(part)
    this.redraw(beside)
    new Attachments([...beside, ...gone], changes).follow()
    for (const part of queued) if (!part.isDestroyed()) changes.updateEntity(part)
  }

  /** A landing that was drawn wider against its flight is as wide as the flight says. */
  private fitLandings(): void {
    for (const panel of [...this.changed].filter(isPanel)) {
      const flight = this.beside(panel).find((one) => isFlight(one) && names(panel, 0, one)) as Flight | undefined
      if (!flight || flight.locked || this.changed.has(flight) || !panel.sharesAxes(flight)) continue
      const fitted = fittedFlight(flight.customedProps, panel.customedProps, endAt(panel))
      const { leftPlatformWidth, rightPlatformWidth } = flight.customedProps
      if (
        !fitted ||
        (fitted.leftPlatformWidth === leftPlatformWidth && fitted.rightPlatformWidth === rightPlatformWidth)
      )
        continue
      write(flight, fitted)
      this.changed.add(flight)
      this.queued.add(flight)
    }
  }

  /** What is joined to a changed flight goes along with that end of it, and so on from flight to flight. */
  private follow(): void {
    const own = [...this.changed].filter((part) => !this.created.has(part))
    // Of flights that were only given other steps, the lowest stays.
    const level = ({ customedProps }: Part) => customedProps.position.y
    const first = own.filter(isPlaced)
    const settled = new Set<Part>(first)
    const others = own.filter((part) => !settled.has(part)).sort((a, b) => level(a) - level(b))
    const flightOf = (part: Part) => (isFlight(part) ? part : this.beside(part).filter((one) => names(part, 0, one)))
    const loose = this.same.flatMap(flightOf).filter((part) => !this.changed.has(part))
    for (const start of [...first, ...others, ...loose]) {
      settled.add(start)
      const queue: Part[] = [start]
      for (const flight of queue) if (isFlight(flight)) queue.push(...this.seatPartners(flight, settled))
    }
  }
  private seatPartners(flight: Flight, settled: Set<Part>): Part[] {
    const former = formerProps(flight) ?? flight.customedProps
    return ends.flatMap((end) =>
      partnersAt(flight, end, this.beside(flight)).filter((partner) => {
        if (settled.has(partner) || partner.locked || !flight.sharesAxes(partner) || this.created.has(partner))
          return false
        settled.add(partner)
        const { customedProps } = flight
        const next = isFlight(partner)
          ? joinedFlight(partner.customedProps, customedProps, end)
          : joinedPanel(partner.customedProps, customedProps, former, end)
        if (shapeOf({ ...partner.attrs, customedProps: next } as Part['attrs']) === shapeOf(partner.attrs)) return false
        partner.replaceAttrs({ ...partner.attrs, customedProps: next } as never)
        this.changed.add(partner)
        this.queued.add(partner)
        return true
      }),
    )
  }

  // ----- links -----

  /** Parts that may have become or ceased to be partners of this one. */
  private candidates(part: Part): Part[] {
    const all = this.beside(part).filter((one) => one !== part && !one.isDestroyed() && part.sharesAxes(one))
    return this.changed.has(part) ? all : all.filter((one) => this.changed.has(one))
  }

  private linkFlight(flight: Flight): void {
    const { customedProps: props } = flight
    const candidates = this.candidates(flight)
    const next = ends.map((end) => {
      const present = this.beside(flight).find((one) => !one.isDestroyed() && names(flight, slotOf(end), one))
      const isKept = present && !this.changed.has(flight) && !this.changed.has(present)
      if (isKept && isFlight(present)) return present.selId
      const flights = candidates.filter(isFlight).filter((one) => meets(props, end, one.customedProps))
      const panels = [...candidates, ...(isKept ? [present] : [])]
        .filter(isPanel)
        .filter(({ customedProps }) => samePoint(customedProps.position, panelPlace(props, end)))
      const joined = flights.find((one) => one === present) ?? flights.at(-1)
      const panel = panels.find((one) => one === present) ?? panels[0]
      if (joined && panel) this.dropPanel(flight, joined, panel, end)
      return (joined ?? panel)?.selId ?? null
    })
    const old = props.connectIds
    if (next.every((name, i) => name === (old[i] ?? null))) return
    write(flight, { ...flight.customedProps, connectIds: next })
    this.queued.add(flight)
  }
  /** A new flight that brings its own landing takes the place of the one that lay there. */
  private dropPanel(flight: Flight, joined: Flight, panel: Panel, end: FlightEnd): void {
    const isNew = this.created.has(flight) || this.created.has(joined)
    if (isNew && !panel.locked && ownLanding(joined.customedProps, otherEnd(end)) > 0) this.changes.destroyEntity(panel)
  }

  private linkPanel(panel: Panel): void {
    const { customedProps: props } = panel
    const isLinked = Boolean(props.connectIds[0])
    const flights = this.beside(panel).filter(isFlight)
    const present = flights.find((flight) => names(panel, 0, flight))
    if (isLinked && !present && this.gone.some((part) => names(panel, 0, part))) {
      write(panel, { ...props, connectIds: [], hasRelatedSectionStaircase: false })
      this.queued.add(panel)
      return
    }
    if (!this.changed.has(panel) && !(present && this.changed.has(present)) && isLinked) return
    const fitting = this.candidates(panel)
      .filter(isFlight)
      .filter((one) => !isCutFlight(one.customedProps))
      .flatMap((flight) =>
        ends
          .filter((end) => samePoint(panelPlace(flight.customedProps, end), props.position))
          .map((end) => ({ flight, end })),
      )
    const found =
      fitting.find(({ flight }) => flight === present) ??
      fitting.find(({ flight, end }) => names(flight, slotOf(end), panel)) ??
      fitting[0]
    if (!found && !isLinked) return
    const next = found
      ? {
          connectIds: [found.flight.selId],
          hasRelatedSectionStaircase: true,
          stairConnectType: panelType(found.flight.customedProps, found.end),
        }
      : { connectIds: [null] }
    const isSame = next.connectIds[0] === props.connectIds[0] && next.stairConnectType === props.stairConnectType
    if (isSame && props.hasRelatedSectionStaircase) return
    write(panel, { ...props, ...next })
    this.queued.add(panel)
  }

  /** A landing is drawn against its flight, and a seen flight behind those that are cut. */
  private redraw(beside: ReadonlySet<Part>): void {
    const { changed, gone, queued } = this
    const moved = [...changed, ...gone]
    for (const part of beside)
      if (!changed.has(part) && !part.locked && moved.some((one) => names(part, 0, one) || names(part, 1, one)))
        queued.add(part)
    for (const part of [...changed, ...queued]) part.needUpdateAnonymous = true
  }
}

/** Runs before every commit in drawings with such stairs. */
export function followSectionStairs(changes: PendingChanges): void {
  new StairStep(changes).run()
}
