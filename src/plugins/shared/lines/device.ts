import { asList } from '#common/objects.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { Point } from '#geometry/base/types.ts'
import { JOINT } from '../joints/nearby.ts'
import { type Neighbour, redrawNeighbours, type Watcher } from './beside.ts'
import type { ConnectionLine, Device } from './contacts.ts'
import { followLines } from './relations.ts'
import { followErasedLines } from './stranded.ts'

/** The links of a device to its lines, for the `refs` of its class. A copy keeps them when the lines are copied as well. */
export const lineRefs = (field: string): readonly RefPath[] => [{ path: `customedProps.${field}`, lone: 'drop' }]

/**
 * The base of what sits on lines or at their ends. It finds its lines by itself at each commit: a command only puts it
 * where it belongs.
 */
export abstract class DbBaseDevice<P extends object = Record<string, any>>
  extends DbCustomBlockEntity<P>
  implements Device, Neighbour
{
  /** The parameter that names its lines: "pipeId" for one, "pipeIds[]" for several. */
  static readonly lineField: string = 'lineIds[]'

  declare watchers?: Set<Watcher>
  declare seenAs?: object | null
  get isNeighbour(): true {
    return true
  }

  override onInitialized(): void {
    this._drawing.followers.add(followLines, 'joints')
    redrawNeighbours(this)
    followErasedLines(this._drawing)
  }

  // ----- what a class says of itself -----

  isLikePillar(): boolean {
    return true
  }
  get isParting(): boolean {
    return false
  }
  partsLine(_line: ConnectionLine): boolean {
    return this.isParting
  }
  get isLabel(): boolean {
    return false
  }
  gapOn(_line: ConnectionLine): number {
    return 0
  }
  get reach(): number {
    return JOINT
  }
  standsOn(line: ConnectionLine): boolean {
    return line.axis.getNearest(this.position).minDist <= this.reach
  }

  // ----- its place and its lines -----

  get position(): Point {
    return this.attrs.position
  }

  private get lineField(): { key: string; isList: boolean } {
    const { lineField } = this.constructor as typeof DbBaseDevice
    const isList = lineField.endsWith('[]')
    return { key: isList ? lineField.slice(0, -2) : lineField, isList }
  }
  get lineIds(): readonly string[] {
    const named = (this.customedProps as Record<string, unknown>)[this.lineField.key] as string | string[] | undefined
    return named ? asList(named) : []
  }
  setLines(lines: readonly ConnectionLine[]): void {
    const { key, isList } = this.lineField
    const ids = lines.map(({ selId }) => selId)
    const before = this.lineIds
    const next = isList ? ids : ids.slice(0, 1)
    if (next.length === before.length && next.every((id) => before.includes(id))) return
    const customedProps = { ...this.customedProps, [key]: isList ? next : (next[0] ?? '') }
    this.replaceAttrs({ ...this.attrs, customedProps })
  }
}
