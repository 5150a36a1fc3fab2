/*
 * Collects from the user either the axes of a new system or a choice about saved ones, and ends
 * with a single `UcsResult`. Defining runs through origin, x axis and y axis; the other stages are
 * entered by keyword from the first one. `onUpdate` stores what the input gives,
 * `canMoveToNextStage` decides whether that is enough, and `onStopStage` turns it into the result.
 * Empty input goes through `onEnterEmpty` instead. The drawing is not changed here.
 */
import type { DbUCS, UcsAttrs } from '#database/core/tables/ucs.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, dot, leftNormal, mul, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'

/**
 * Restoring and deleting carry the object itself, since the command and `switchTo` compare by
 * identity. Saving carries just the name; the axes are taken from the system in use when the
 * command ends.
 */
export type UcsResult =
  | { do: 'define'; axes: Pick<UcsAttrs, 'origin' | 'xDir' | 'yDir'> }
  | { do: 'world' }
  | { do: 'save'; name: string }
  | { do: 'restore'; ucs: DbUCS }
  | { do: 'delete'; ucs: DbUCS }

/**
 * The first three follow one another while a system is defined, so their order matters. The others
 * are reached through `resetStage`.
 */
const Stage = { origin: 0, xDir: 1, yDir: 2, save: 3, restore: 4, delete: 5, list: 6 } as const
const nameStages = new Set<number>([Stage.save, Stage.restore, Stage.delete, Stage.list])

const prompts: Record<number, string> = {
  [Stage.xDir]: 'cmd.ucs.askXAxis',
  [Stage.yDir]: 'cmd.ucs.askYAxis',
  [Stage.save]: 'cmd.ucs.askNewName',
  [Stage.restore]: 'cmd.ucs.askName',
  [Stage.delete]: 'cmd.ucs.askName',
  [Stage.list]: 'cmd.ucs.askSearch',
}

/** At a right angle to the x direction, on the side where the point lies. */
export function yDirFromPoint({ origin, xDir }: Pick<UcsAttrs, 'origin' | 'xDir'>, point: Point): Point {
  // With the origin (100, 100), the x direction (1, 0) and the point (150, 80), `p` is (50, -20)
  // and the cross product -20. That is the right side, so the result is (0, -1).
  const p = sub(point, origin)
  const side = cross(xDir, p)
  // Straight behind the origin counts as the right side, straight ahead as the left one.
  const isRight = side < 0 || (side === 0 && dot(xDir, p) < 0)
  return unit(mul(leftNormal(xDir), isRight ? -1 : 1))
}

/**
 * A missing coordinate is shown as 0.0000.
 */
const fixed = (value = 0) => value.toFixed(4)
const shown = (point?: Partial<Point>) => `<${fixed(point?.x)}, ${fixed(point?.y)}>`

/** Lines that name the system in use and the saved ones; with a search text, those of that name. */
export function listUcs(
  { current, saved }: { current?: DbUCS; saved: readonly DbUCS[] },
  text: (id: string) => string,
  search = '',
): string[] {
  // The whole name has to match apart from case: `ro` does not find `Roof`. Nameless systems pass
  // any search.
  const wanted = ({ attrs: { name } }: DbUCS) => !search || !name || name.toLowerCase() === search.toLowerCase()
  const line = ({ attrs: { name, origin, xDir, yDir } }: DbUCS) =>
    `    "${name ?? ''}":    ${text('cmd.ucs.origin')} = ${shown(origin)}, ${text('cmd.ucs.XAxis')} = ${shown(xDir)},` +
    `    ${text('cmd.ucs.YAxis')} = ${shown(yDir)}`
  // `||` also catches a null or empty name, so an unnamed system in use reads the same as none.
  return [
    `${text('cmd.ucs.currentUCSName')}: "${current?.attrs.name || text('word.none')}"`,
    `${text('cmd.ucs.savedCoordSystem')}:`,
    ...saved.filter(wanted).map(line),
  ]
}

interface UcsSource {
  current?: DbUCS
  saved: readonly DbUCS[]
}

/** Asks for the axes in which the user wants to work, or for one of the saved systems. */
export class UcsJig extends BaseJig<UcsResult> {
  private origin?: Point
  private xDir?: Point

  private get source(): UcsSource {
    return this.attrs.source
  }
  /**
   * The first match counts, ignoring case and outer spaces. A name of null never matches, not even
   * an empty text.
   */
  private find(name = ''): DbUCS | undefined {
    return this.source.saved.find(({ attrs }) => attrs.name?.toLowerCase() === name.trim().toLowerCase())
  }

  private get ways() {
    const ask = (intlId: string, abbreviation: string, stage: number) => {
      return { intlId, abbreviation, handle: () => this.resetStage(stage) }
    }
    return [
      { intlId: 'cmd.ucs.world', abbreviation: 'W', handle: () => this.end({ do: 'world' }) },
      ask('word.save', 'S', Stage.save),
      ...(this.source.saved.length
        ? [ask('cmd.ucs.restore', 'R', Stage.restore), ask('word.delete', 'D', Stage.delete)]
        : []),
      ask('cmd.ucs.list', '?', Stage.list),
    ]
  }

  override onStartStage(stage: number): void {
    // Both axes are picked relative to the origin. Elsewhere the start is cleared, so that an
    // earlier origin does not linger.
    this.startPos = stage === Stage.xDir || stage === Stage.yDir ? this.origin : undefined
    // Names may contain spaces, so in those stages the space bar must not end the input.
    this.setUserInputControls({ TreatSpaceAsEnter: !nameStages.has(stage), ReserveMessageOnly: nameStages.has(stage) })
    if (stage === Stage.origin) this.setMessage(this.text('cmd.specify.Aor', { A: 'cmd.ucs.originOf' }), this.ways)
    else this.setMessage(this.text(prompts[stage]))
  }

  override onUpdate(stage: number): void {
    if (nameStages.has(stage)) {
      this.acquireString(false, true)
      return
    }
    const point = this.acquirePoint(this.startPos)?.point
    if (!point) return
    // A point on the origin gives no direction. It is passed over below, and the last good value
    // stays.
    if (stage === Stage.origin) this.origin = point
    else if (this.origin && !samePoint(point, this.origin)) {
      if (stage === Stage.xDir) this.xDir = unit(sub(point, this.origin))
      else if (this.xDir) this.data = this.defined(yDirFromPoint({ origin: this.origin, xDir: this.xDir }, point))
    }
  }

  private defined(yDir?: Point): UcsResult {
    const { attrs } = this.source.current ?? {}
    const xDir = this.xDir ?? attrs?.xDir ?? { x: 1, y: 0 }
    // The old y direction fits only the old x direction. If only the origin moves, both stay, even
    // in a mirrored system. After a new x direction (0, 1) the y direction becomes its left
    // normal, (-1, 0).
    const kept = this.xDir ? undefined : attrs?.yDir
    return { do: 'define', axes: { origin: this.origin as Point, xDir, yDir: yDir ?? kept ?? leftNormal(xDir) } }
  }

  override canMoveToNextStage(stage: number, _source: StepSource): boolean {
    const name = this.values.typed?.text.trim() ?? ''
    if (stage === Stage.origin) return this.origin !== undefined
    if (stage === Stage.xDir) return this.xDir !== undefined
    if (stage === Stage.yDir) return this.data !== undefined
    if (stage === Stage.list) return true
    const found = this.find(name)
    // Saving needs a name that is still free, restoring and deleting one that exists.
    const isFine = stage === Stage.save ? name !== '' && !found : found !== undefined
    if (!isFine) this.setHint(this.text(stage === Stage.save ? 'tips.ucs.nameTaken' : 'tips.ucs.unknown'))
    return isFine
  }

  override onStopStage(stage: number): void {
    const name = this.values.typed?.text.trim() ?? ''
    const ucs = this.find(name)
    if (stage === Stage.yDir) this.end(this.data)
    else if (stage === Stage.save) this.end({ do: 'save', name })
    else if ((stage === Stage.restore || stage === Stage.delete) && ucs)
      this.end({ do: stage === Stage.restore ? 'restore' : 'delete', ucs })
    else if (stage === Stage.list) this.list(name)
  }

  private list(search = ''): void {
    for (const line of listUcs(this.source, (id) => this.text(id), search)) this.addHistroy(line)
    // Listing does not end the command; the user is asked for an origin again.
    this.resetStage(Stage.origin)
  }

  /** After the origin the axes stay as they are; after the x axis the other one goes to the left of it. */
  override onEnterEmpty(): void {
    const { currentStage: stage } = this
    if (stage === Stage.list) this.list()
    else if (nameStages.has(stage)) this.resetStage(Stage.origin)
    else if (stage === Stage.origin) this.cancel()
    else {
      // `onUpdate` may already have stored a direction from a point that was not confirmed.
      // Without this, `defined` would use it instead of the axes in use.
      if (stage === Stage.xDir) this.xDir = undefined
      this.end(this.defined())
    }
  }
}
