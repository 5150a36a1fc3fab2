/*
 * Plays users of the plan editor: each Person joins a headless client to a fake editor on the same
 * drawing and carries out steps through commands, clicks, typed answers or direct commits. `do`
 * opens a new choice for each step, `carryOut` finds objects by place, and `steps` pairs the
 * entries of the undo history with those choices. Dimensions and openings that were picked wait in
 * `moved` until `meet` has gathered the clients, and then their names go into `handled`.
 * `drawHouse` lays down a first plan, and waits for the queue before it adds what depends on
 * stored objects.
 */
import { commitChanges } from '#commands/framework/commitChanges.ts'
import align from '#commands/dimension/continue/feature.ts'
import dimensions from '#commands/dimension/feature.ts'
import { memoryStore } from '#common/page/storage.ts'
import clone from '#commands/modify/clone/feature.ts'
import erase from '#commands/modify/erase/feature.ts'
import mirror from '#commands/modify/mirror/feature.ts'
import move from '#commands/modify/move/feature.ts'
import rotate from '#commands/modify/rotate/feature.ts'
import stretch from '#commands/modify/stretch/feature.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { HistoryAction } from '#database/core/drawing/history.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import axisNumbering from '#plugins/arch/commands/axes/dimension/feature.ts'
import roomCommands from '#plugins/arch/commands/spaces/feature.ts'
import axisNumbers from '#plugins/arch/objects/annotation/axis/feature.ts'
import axisChains from '#plugins/arch/objects/annotation/axisNet/feature.ts'
import openings from '#plugins/arch/objects/opening/feature.ts'
import pillars from '#plugins/arch/objects/pillar/feature.ts'
import spaces from '#plugins/arch/objects/spaces/feature.ts'
import walls from '#plugins/arch/objects/wall/feature.ts'
import { doteLayer } from '#plugins/arch/shared/axisLayers.ts'
import shared from '#plugins/arch/shared/feature.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { dimensionFeatures } from '../dimensions.ts'
import { FakeEditor } from '../fakeEditor.ts'
import { type HeadlessClient, meet as gather, openHeadless } from '../headlessClient.ts'
import type { Deed } from '../networks/joints.ts'
import type { TestServer } from '../server.ts'
import { tinyFonts } from '../tinyFont.ts'
import { nameOf } from './plan.ts'
import { DEPTH, type House, type Kind, type Step, WIDTH } from './steps.ts'

const features = [
  ...dimensionFeatures,
  ...[symbol, shared, walls, pillars, openings, spaces, axisNumbers, axisChains],
  ...[align, dimensions, clone, erase, mirror, move, rotate, stretch, axisNumbering, roomCommands],
]

const typesOf: Readonly<Record<Kind, readonly string[]>> = {
  wall: ['wall'],
  opening: ['customDoorWindow'],
  pillar: ['pillar'],
  axis: ['line'],
  dimension: ['rotatedDimension', 'continueDimension', 'AxisNetDimension'],
  room: ['room'],
}

/** More make the trials slow, and find nothing else. */
const MOST_OBJECTS = 160

/** A text that means the place itself, wherever the last one was. */
const typed = ({ x, y }: Point) => `#${x},${y}`

/**
 * What one step picked, whether it leaves the picked objects as they were and adds copies, and
 * whether it is a stretch that pushes the plan together.
 */
interface Choice {
  entities: readonly DbEntity[]
  copies: boolean
  folds: boolean
}

/** Somebody with a window of his own, who may be without a connection. */
export class Person {
  readonly editor: FakeEditor
  /** What follows others and was changed by hand need not lie where it did. */
  readonly handled: Set<string>
  /**
   * Kept as entities, not names, because a new object may get its final name only when the clients
   * meet.
   */
  private readonly moved: DbEntity[] = []
  /** What he has chosen for each of his steps. */
  private readonly chosen = new Map<HistoryAction, Choice>()
  /**
   * Replaced as a whole for each step, never emptied: the map holds the same object, so entities
   * filled in by `use` show up there too.
   */
  private choice: Choice = { entities: [], copies: false, folds: false }

  private constructor(
    readonly client: HeadlessClient,
    handled: Set<string>,
  ) {
    this.handled = handled
    this.editor = new FakeEditor(features, {}, client.drawing)
    client.drawing.fontStore = tinyFonts()
  }

  /**
   * People who are given the same `handled` set share it, so what one has moved by hand counts for
   * the others as well. Without one, each gets a set of his own.
   */
  static async open(server: TestServer, drawingId: string, handled = new Set<string>()): Promise<Person> {
    const { url, token } = server
    const options = { url, token, drawingId, features, store: memoryStore(), socket: false }
    return new Person(await openHeadless(options), handled)
  }
  close(): void {
    this.client.close()
  }

  get drawing() {
    return this.client.drawing
  }
  entities(kind?: Kind): DbEntity[] {
    const all = this.drawing.entities()
    return kind ? all.filter(({ typeName }) => typesOf[kind].includes(typeName)) : all
  }

  // ----- work -----

  private nearest(kind: Kind, { x, y }: Point): DbEntity | undefined {
    // Distance to the bounding box, zero inside it. For a box from 0 to 100 and x = 130 the
    // largest of -130, 0 and 30 is 30.
    const away = (entity: DbEntity) => {
      const { minX, minY, maxX, maxY } = entity.bbox()
      return Math.hypot(Math.max(minX - x, 0, x - maxX), Math.max(minY - y, 0, y - maxY))
    }
    const size = (entity: DbEntity) => {
      const { minX, minY, maxX, maxY } = entity.bbox()
      return Math.hypot(maxX - minX, maxY - minY)
    }
    // Distances are rounded so that near ties count as ties; then the smaller box wins, and after
    // that the lower order. A point inside several boxes therefore picks the smallest of them.
    const sorted = this.entities(kind)
      .map((entity) => ({ entity, away: Math.round(away(entity)), size: Math.round(size(entity)) }))
      .sort((a, b) => a.away - b.away || a.size - b.size || a.entity.order - b.entity.order)
    return sorted[0]?.entity
  }
  /**
   * The corners are taken as they come, so `from` has to be the lower left one and `to` the upper
   * right. Boxes are compared, not outlines: a slanted wall can be touched where it has no body.
   */
  private touched(from: Point, to: Point): DbEntity[] {
    const box: Bbox = { minX: from.x, minY: from.y, maxX: to.x, maxY: to.y }
    return this.entities().filter((entity) => boxesMeet(entity.bbox(), box))
  }

  /**
   * Runs a command on objects selected beforehand and answers its prompts in order. An empty
   * selection leaves before the command starts, so it can't ask for objects and take the first
   * text as an answer.
   */
  private async use(command: string, selected: readonly DbEntity[], ...texts: string[]): Promise<void> {
    const { editor, drawing } = this
    if (!selected.length) return
    this.choice.entities = selected
    const all = new Set(selected)
    const follows = (entity: DbEntity) => entity.isDimension || typesOf.opening.includes(entity.typeName)
    // When everything is picked, dimensions and openings go along with what they belong to, so
    // they don't count as moved by hand.
    if (all.size < this.entities().length) this.moved.push(...selected.filter(follows))
    drawing.selectSet.reset()
    drawing.selectSet.addEntities([...selected])
    await editor.triggerCmd(command)
    // A command may end before all its answers are used; the rest is dropped, and cancelling
    // afterwards closes one that still waits.
    for (const text of texts) if (editor.activeCmd) editor.type(text)
    editor.cancelCmd()
  }

  /**
   * The commit isn't awaited. Whoever needs the result stored has to wait for the client's queue,
   * as `drawHouse` does.
   */
  change(fill: (transaction: BatchRequestTransaction) => void): void {
    void commitChanges({ drawing: this.drawing, view: this.editor.drawingView }, 'draw', [], fill)
  }
  drawWall(start: Point, end: Point, half: number): void {
    this.change((t) => t.newEntity('wall', { customedProps: { start, end, leftWidth: half, rightWidth: half } }))
  }
  drawAxes(...axes: [Point, Point][]): void {
    this.change((t) => {
      const layerId = upsertLayerByAttrs(t, doteLayer)
      for (const [a, b] of axes) t.newEntity('line', { x1: a.x, y1: a.y, x2: b.x, y2: b.y, layerId })
    })
  }
  drawOpening(at: Point): void {
    const wall = this.nearest('wall', at)
    if (!wall) return
    const { start, end } = wall.attrs.customedProps as { start: Point; end: Point }
    const length = Math.hypot(end.x - start.x, end.y - start.y)
    const width = 900
    // The opening needs 300 on either side, so a wall shorter than 1500 gets none.
    if (length < width + 600) return
    const way = { x: (end.x - start.x) / length, y: (end.y - start.y) / length }
    const along = (at.x - start.x) * way.x + (at.y - start.y) * way.y
    // Keeps the middle at least 750 from both ends. On a wall 3000 long, a point at 200 along it
    // gives 750, and one at 2900 gives 2250.
    const place = Math.min(length - width / 2 - 300, Math.max(width / 2 + 300, along))
    const position = { x: start.x + way.x * place, y: start.y + way.y * place }
    // Middles less than 1000 apart would leave under 100 between two openings of this width.
    const isTaken = this.entities('opening').some(
      ({ attrs }) => Math.hypot(attrs.position.x - position.x, attrs.position.y - position.y) < width + 100,
    )
    if (isTaken) return
    const rotate = (Math.atan2(way.y, way.x) * 180) / Math.PI
    const customedProps = { name: 'hole', type: 'hole', width, holeType: 'lintel', wallId: wall.selId }
    this.change((t) => t.newEntity('customDoorWindow', { position, rotate, sx: width, sy: 200, customedProps }))
  }
  drawPillar(position: Point): void {
    this.change((t) => t.newEntity('pillar', { position, horizontalSpace: 400, verticalSpace: 400 }))
  }
  async placeRoom(at: Point): Promise<void> {
    await this.editor.triggerCmd('createRoom')
    this.editor.click(at.x, at.y)
    this.editor.cancelCmd()
  }

  /** From one face or axis to others in the row through a point. */
  private async measure({ act, kind, at, isLevel }: Extract<Step, { act: 'measure' | 'chain' }>): Promise<void> {
    const { editor } = this
    const along = (point: Point) => (isLevel ? point.x : point.y)
    const across = (point: Point) => (isLevel ? point.y : point.x)
    // Collects where walls or axes cross the row. Walls keep their ends in `customedProps`, while
    // lines have plain coordinates.
    const crossing = this.entities(kind).flatMap((entity) => {
      const { customedProps: props, x1, y1, x2, y2 } = entity.attrs
      const [a, b]: Point[] = props
        ? [props.start, props.end]
        : [
            { x: x1, y: y1 },
            { x: x2, y: y2 },
          ]
      // What doesn't run square to the row has no single place on it and is left out.
      if (Math.abs(along(a) - along(b)) > 1e-3) return []
      const [low, high] = [across(a), across(b)].sort((p, q) => p - q)
      // The row has to cross at least 500 away from both ends, which keeps it clear of corners and
      // of walls that merely touch it.
      if (across(at) <= low + 500 || across(at) >= high - 500) return []
      // A wall gives both faces, an axis its line. `drawWall` makes both halves equal, so here it
      // doesn't matter which way such a wall runs.
      return props ? [along(a) - props.leftWidth, along(a) + props.rightWidth] : [along(a)]
    })
    // Rounding to thousandths first lets the set drop faces that differ only by floating point
    // noise; two clicks at one place would measure nothing.
    const places = [...new Set(crossing.map((place) => Math.round(place * 1000) / 1000))].sort((a, b) => a - b)
    const points = places.map((place) => (isLevel ? { x: place, y: at.y } : { x: at.x, y: place }))
    if (points.length < 2) return
    const beside = isLevel ? { x: points[0].x + 50, y: at.y + 400 } : { x: at.x + 400, y: points[0].y + 50 }
    await editor.triggerCmd(act === 'measure' ? 'rotatedDimension' : 'continueDimension')
    if (act === 'chain') editor.type(isLevel ? 'h' : 'v')
    // The first two are the faces of one wall.
    const [first, second, ...rest] =
      act === 'chain' ? points : points.length > 3 ? points.slice(1, 3) : points.slice(-2)
    // The third click comes after the first two points and before the rest of a chain. With faces
    // at -120, 120, 4940 and 5060, a single dimension takes 120 and 4940, the clear width of 4820.
    for (const point of [first, second, beside, ...rest]) editor.click(point.x, point.y)
    if (act === 'chain') editor.key('Enter')
    editor.cancelCmd()
  }

  async do(step: Step): Promise<void> {
    // Has to come before the choice is replaced, or actions left from the step before would be put
    // down to this one.
    this.noteSteps()
    const copies = step.act === 'copy' || step.act === 'copyWindow' || (step.act === 'mirror' && step.keeps)
    this.choice = { entities: [], copies, folds: step.act === 'stretch' && step.by.x + step.by.y < 0 }
    await this.carryOut(step)
  }
  /** A step may be listed a little after its command. */
  private noteSteps(): void {
    // An action that is already noted keeps its first choice, so calling this often does no harm.
    for (const action of this.drawing.operationHistory.actions)
      if (!this.chosen.has(action)) this.chosen.set(action, this.choice)
  }
  /** Those that count. All that he has drawn has its name by now. */
  get steps(): { action: HistoryAction; deed: Deed }[] {
    this.noteSteps()
    return this.drawing.operationHistory.actions.map((action) => {
      const { entities, copies, folds } = this.chosen.get(action) as Choice
      // After a copy the originals are unchanged, so nothing counts as chosen.
      return { action, deed: { chosen: new Set(copies ? [] : entities.map(nameOf)), made: new Set(), folds } }
    })
  }

  private async carryOut(step: Step): Promise<void> {
    const { editor } = this
    // At 160 objects a copying step still goes ahead; above that it is skipped. Copying a window
    // can therefore overshoot the limit once.
    const isFull = this.entities().length > MOST_OBJECTS
    switch (step.act) {
      case 'move':
      case 'copy': {
        if (step.act === 'copy' && isFull) return
        const entity = this.nearest(step.kind, step.at)
        // From the origin to `by` is a shift by exactly `by`.
        if (entity) await this.use(step.act === 'move' ? 'move' : 'clone', [entity], '#0,0', typed(step.by))
        return
      }
      case 'erase': {
        const entity = this.nearest(step.kind, step.at)
        if (entity) await this.use('destroy', [entity])
        return
      }
      case 'moveWindow':
        return this.use('move', this.touched(step.from, step.to), '#0,0', typed(step.by))
      case 'copyWindow':
        return isFull ? undefined : this.use('clone', this.touched(step.from, step.to), '#0,0', typed(step.by))
      case 'stretch':
        await editor.triggerCmd('stretch')
        // The window is clicked from `to` back to `from`. This doesn't go through `use`, so the
        // choice keeps no entities and nothing is added to `moved`.
        editor.click(step.to.x, step.to.y)
        editor.click(step.from.x, step.from.y)
        editor.key('Enter')
        for (const text of ['#0,0', typed(step.by)]) if (editor.activeCmd) editor.type(text)
        editor.cancelCmd()
        return
      case 'mirror': {
        const [a, b] = step.line.map(typed)
        if (step.keeps && isFull) return
        return this.use('mirror', this.touched(step.from, step.to), a, b, step.keeps ? 'y' : 'n')
      }
      case 'turn':
        return this.use('rotate', this.touched(step.from, step.to), typed(step.base), '90')
      case 'wall':
        return this.drawWall(step.from, step.to, 60)
      case 'axis':
        return this.drawAxes([step.from, step.to])
      case 'opening':
        return this.drawOpening(step.at)
      case 'pillar':
        return this.drawPillar(step.at)
      case 'room':
        return this.placeRoom(step.at)
      case 'measure':
      case 'chain':
        return this.measure(step)
      case 'undo':
      case 'redo':
        return this.replay(step.act, step.times)
    }
  }

  /** The program refuses it without a connection. This one breaks again before the last answer is here. */
  private async replay(kind: 'undo' | 'redo', times: number): Promise<void> {
    const { editor, client } = this
    // A refusal is swallowed, so a step with nothing to undo or redo doesn't end the run.
    const once = () => (kind === 'undo' ? editor.commitUndo() : editor.commitRedo()).catch(() => undefined)
    const { isAway } = client
    if (isAway) await client.comeBack()
    // Does all but the last: with `times` at 3, two are awaited here and the third follows below,
    // with or without a connection.
    for (let i = 1; i < times; i++) await once()
    if (!isAway) return void (await once())
    client.leave()
    let isDone = false
    void once().then(() => {
      isDone = true
    })
    // Away, the last one may wait for an answer that can't come, so it isn't awaited. The loop
    // ends once it has settled or its change stands in the queue, and `setImmediate` lets other
    // work run in between.
    while (!isDone && client.queue.isEmpty) await new Promise((resolve) => setImmediate(resolve))
  }

  /** Some rooms with all that a plan has. */
  async drawHouse({ partitions, pillars: places }: House): Promise<void> {
    const [w, d] = [WIDTH, DEPTH]
    const p = (x: number, y: number) => ({ x, y })
    const corners = [p(0, 0), p(w, 0), p(w, d), p(0, d)]
    // The remainder brings the last corner back to the first, which closes the ring.
    for (const [i, corner] of corners.entries()) this.drawWall(corner, corners[(i + 1) % 4], 120)
    for (const [from, to] of partitions) this.drawWall(from, to, 60)
    for (const at of places) this.drawPillar(at)
    // Each opening looks for the nearest wall, so the walls have to be drawn first.
    for (const at of [p(2500, 0), p(7000, 0), p(7000, 3600), p(5000, 1500), p(0, 4800)]) this.drawOpening(at)
    const upright = [0, 5000, w].map((x): [Point, Point] => [p(x, -2500), p(x, d + 2500)])
    this.drawAxes(...upright, ...[0, 3600, d].map((y): [Point, Point] => [p(-2500, y), p(w + 2500, y)]))
    // Dimensions come when all that they measure is stored.
    await this.client.queue.whenEmpty()
    const inside = [1500, 4000, 6500, 8300].flatMap((x) => [p(x, 1800), p(x, 4800)])
    for (const at of inside) await this.placeRoom(at)
    await this.editor.triggerCmd('createFloor')
    // Clicking the title points picks the rooms for the floor, so they must have been placed
    // before.
    for (const { attrs } of this.entities('room'))
      this.editor.click(attrs.customedProps.txtPos.x, attrs.customedProps.txtPos.y)
    this.editor.key('Enter')
    this.editor.cancelCmd()
    await this.editor.triggerCmd('axisDimension', { params: { isClose: true } })
    this.editor.click(0, -2400)
    this.editor.click(w, -2400)
    this.editor.key('Enter')
    this.editor.cancelCmd()
    for (const isLevel of [true, false]) {
      await this.measure({ act: 'chain', kind: 'wall', at: p(2500, 1000), isLevel })
      await this.measure({ act: 'measure', kind: 'wall', at: p(1500, 2500), isLevel })
    }
    await this.client.queue.whenEmpty()
  }

  tellHandled(): void {
    // Taking the entities out while reading them means that each is told once, and the list starts
    // empty for the next round.
    for (const entity of this.moved.splice(0)) this.handled.add(nameOf(entity))
  }
}

/** After which new objects have their names, and it can be told who has moved what. */
export async function meet(people: readonly Person[]): Promise<void> {
  // Gathering has to come first: names read earlier could differ from those the plan is later
  // compared by.
  await gather(people.map(({ client }) => client))
  for (const person of people) person.tellHandled()
}
