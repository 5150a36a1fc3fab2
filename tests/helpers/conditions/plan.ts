import { BlockEditSession } from '#commands/block/editing/blockEditSession.ts'
import { apiServiceShape, RestfulApiService } from '#database/api/apiService.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbBaseBlockEntity } from '#database/entities/block/blockEntity.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import { DbWithPieces } from '#database/entities/dimension/withPieces.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, midPoint, rotateVector, sub } from '#geometry/base/vec.ts'
import { Draughtsman } from '../networks/draughtsman.ts'
import { beside } from '../networks/shapes.ts'
import type { TestServer } from '../server.ts'

/** Under which the same work has to give the same plan. */
export interface Condition {
  /** Degrees. The user's axes are turned as well. */
  turn?: number
  shift?: Point
  /** Of the drawing, 100 without it. */
  ratio?: number
  /** The whole plan is brought there only when half of the work is done. */
  isMeanwhile?: boolean
  /** All of it becomes a block, which is exploded where it then lies. */
  isPacked?: boolean
  /** It becomes a block, which is edited in place from then on, and exploded at the end. */
  isOpen?: boolean
  /** It is mirrored, and back. */
  isMirrored?: boolean
}

interface Item {
  type?: string
  startPoint: Point
  endPoint: Point
  startWidth?: number
}

const ORIGIN = { x: 0, y: 0 }

/** What somebody draws under a condition. Places are told, and seen, as if there were none. */
export class Plan {
  /** Degrees. */
  turn = 0
  private shift: Point = ORIGIN

  private session?: BlockEditSession
  private restore = () => undefined as void

  private constructor(
    private readonly server: TestServer,
    readonly person: Draughtsman,
    readonly ratio: number,
  ) {}

  static async open(server: TestServer, { ratio = 100 }: Condition): Promise<Plan> {
    const { id } = await server.newDrawing()
    return Plan.of(server, await Draughtsman.open(server, id), ratio)
  }
  private static of(server: TestServer, person: Draughtsman, ratio: number): Plan {
    const { drawing, editor } = person
    drawing.updateAttrs((draft) => void (draft.systemVariable = { ...draft.systemVariable, drawingRatio: ratio }))
    editor.systemSetting.globalScale = ratio
    return new Plan(server, person, ratio)
  }

  /** From now on the plan lies elsewhere, and what there is goes along. */
  async layElsewhere({ turn = 0, shift = ORIGIN, isPacked, isOpen, isMirrored }: Condition): Promise<void> {
    const { person } = this
    const all = () => person.entities().filter(({ selectable }) => selectable)
    if (isPacked || isOpen)
      await person.change([], (transaction) => {
        const block = { blockName: 'Plan', basePoint: ORIGIN, entities: all() }
        createDbExtractInTransaction(transaction, block, person.drawing)
      })
    for (let i = 0; i < (isMirrored ? 2 : 0); i++) await person.mirror(all(), [ORIGIN, { x: 3000, y: 1000 }], false)
    if (turn) await person.use('rotate', all(), '#0,0', String(turn))
    if (shift !== ORIGIN) await person.move(all(), shift)
    if (isPacked) await person.use('explode', all())
    if (isOpen) await this.openBlock()
    Object.assign(this, { turn, shift })
    const axes = { currentRotate: turn, currentAngle: toRadian(turn) }
    Object.assign(person.editor.drawingView.coordinate, axes)
  }

  private async openBlock(): Promise<void> {
    const { server, person } = this
    const { url: gateway } = server
    const [reference] = person.entities('blockReference') as DbBlockReference[]
    const session = new BlockEditSession(person.drawing)
    const before = apiServiceShape.service
    apiServiceShape.service = new RestfulApiService({ gateway, token: () => server.token })
    this.restore = () => void (apiServiceShape.service = before)
    if (await session.start({ reference })) this.session = session
  }
  /** What was drawn in an open block stands in the plan again. */
  async finish(): Promise<void> {
    const { session, person } = this
    if (!session) return
    await session.save()
    await person.use('explode', person.entities('blockReference'))
  }
  close(): void {
    this.restore()
    this.person.close()
  }

  // ----- places -----

  by = (x: number, y: number): Point => rotateVector({ x, y }, toRadian(this.turn))
  at = (x: number, y: number): Point => add(this.by(x, y), this.shift)
  seenAt = (point: Point): Point => rotateVector(sub(point, this.shift), toRadian(-this.turn))

  /** The entity of a kind that is nearest to a place. */
  near(typeName: string, x: number, y: number): DbEntity {
    const away = (entity: DbEntity): number => {
      const ends = 'start' in entity && 'end' in entity ? [entity.start, entity.end] : entity.getEndPoints()
      const [start = entity.attrs.position, end = start] = ends as Point[]
      const { ahead, aside, length } = beside({ start, end }, this.at(x, y))
      return Math.hypot(Math.max(-ahead, 0, ahead - (start === end ? 0 : length)), aside)
    }
    return this.person.entities(typeName).sort((a, b) => away(a) - away(b))[0]
  }

  // ----- what one sees -----

  /** As somebody does who opens the drawing now. */
  async seeAnew(): Promise<Seen[]> {
    const { server, person, ratio } = this
    await person.client.queue.whenEmpty()
    const { id, dataStore } = person.drawing
    const symbols = dataStore.getSymbols().map((symbol) => ({ ...symbol.toJSON(), id: symbol.id as string }))
    const other = await Draughtsman.open(server, id as string, undefined, symbols)
    try {
      const plan = Plan.of(server, other, ratio)
      plan.turn = this.turn
      plan.shift = this.shift
      return plan.see()
    } finally {
      other.close()
    }
  }

  /** Every stroke and text, with its places in whole millimetres and its sizes on paper. */
  see(): Seen[] {
    const parts = (entity: DbEntity): DbEntity[] =>
      entity instanceof DbBaseBlockEntity || entity instanceof DbWithPieces
        ? entity.entities().flatMap(parts)
        : [entity]
    // An open block shows itself beneath what is edited.
    const shown = this.person.entities().filter(({ typeName }) => typeName !== 'blockReference')
    return shown.flatMap((whole) => parts(whole).map((part) => this.seen(whole.typeName, part)))
  }
  private seen(whole: string, part: DbEntity): Seen {
    const { typeName, attrs } = part
    const { x1, y1, x2, y2, cx, cy, start, end, dataArray, position, format = '', fontSize, lineTypeScale } = attrs
    const items = (dataArray ?? []) as Item[]
    // Where a dot begins nobody sees.
    const isDot = items.length === 2 && items.every(({ type }) => type === 'arc')
    const points = [
      ...(x1 === undefined
        ? []
        : [
            { x: x1, y: y1 },
            { x: x2, y: y2 },
          ]),
      ...(cx === undefined ? [] : [{ x: cx, y: cy }]),
      ...(isDot
        ? [midPoint(items[0].startPoint, items[0].endPoint)]
        : items.flatMap(({ startPoint, endPoint }) => [startPoint, endPoint])),
      ...[start, end, position].filter(Boolean),
    ]
    const written = attrs.delta ? (JSON.parse(attrs.delta) as { insert: string }[]).map((run) => run.insert) : [format]
    // However they lie they are read in the plan. Names of rooms stay level when it is turned after them.
    const way =
      part.isText && whole !== 'room' ? Math.round((part as DbBaseText).getAngle() - this.turn + 720) % 360 : ''
    // The bars of a column are as thick as they are.
    const bar = isDot || /DETL|_DE_/.test(part.layer?.name ?? '') ? 0 : items[0]?.startWidth
    // Beside the detail of a column letters are as large as there is room.
    const sizes = whole === 'rotatedDimension' ? [] : [Number.parseFloat(fontSize), bar, lineTypeScale]
    const onPaper = sizes.map((size) => Math.round(((size || 0) / this.ratio) * 1000)).join(' ')
    return {
      what: `${whole} ${typeName} ${written.join('').trim()} ${way} ${onPaper}`,
      points: points.map(this.seenAt),
    }
  }
}

export interface Seen {
  what: string
  points: readonly Point[]
}

/** Rounding is free, and so is the direction of a stroke. */
const NEAR = 1
const isThere = (a: Seen, b: Seen): boolean =>
  a.points.length === b.points.length &&
  a.points.every((p) => b.points.some((q) => Math.hypot(p.x - q.x, p.y - q.y) < NEAR))
const tell = ({ what, points }: Seen) =>
  `${what} ${points.map(({ x, y }) => `${Math.round(x)},${Math.round(y)}`).join(' ')}`

/** What one of them has and the other hasn't, wherever it lies if that is free. */
export function differences(usual: readonly Seen[], now: readonly Seen[], isPlaced: boolean): string[] {
  const left = [...now]
  const missing = usual.filter((one) => {
    const at = left.findIndex((other) => one.what === other.what && (!isPlaced || isThere(one, other)))
    if (at >= 0) left.splice(at, 1)
    return at < 0
  })
  return [...missing.map((one) => `- ${tell(one)}`), ...left.map((one) => `+ ${tell(one)}`)]
}
