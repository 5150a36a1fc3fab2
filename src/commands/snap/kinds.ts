import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { SnapSetting } from '#editor/settings/defaults.ts'

/** What commands switch on and off together with the object snaps. */
export const ConstraintSnapEnum = { ortho: 'ortho', polar: 'polar' } as const
type Switch = OsnapKind | keyof typeof ConstraintSnapEnum

/** What the pointer is doing while a point is asked for. */
export const SnapAction = {
  start: 'start',
  click: 'click',
  drawLine: 'drawLine',
  lineClick: 'lineClick',
  noPolar: 'noPolar',
} as const

export const isClick = (action?: string): boolean => action === SnapAction.click || action === SnapAction.lineClick

/** Of several kinds at one place the first one counts. `nearest` is no candidate while another kind is in range. */
export const snapKinds: readonly OsnapKind[] = [
  OsnapEnum.point,
  OsnapEnum.end,
  OsnapEnum.mid,
  OsnapEnum.center,
  OsnapEnum.quadrant,
  OsnapEnum.insert,
  OsnapEnum.geoCenter,
  OsnapEnum.perpendicular,
  OsnapEnum.tangentPoint,
  OsnapEnum.intersection,
  OsnapEnum.nearest,
  OsnapEnum.extensionPoint,
  OsnapEnum.parallelPoint,
]

/** Points that a curve has beside itself. */
const besideCurve: readonly OsnapKind[] = [OsnapEnum.center, OsnapEnum.geoCenter]

/** The kinds of snap in force: the user's settings, and what the running command makes of them. */
export class ActiveKinds {
  private readonly enabled = new Set<string>()
  private readonly disabled = new Set<string>()
  private only: readonly string[] = []
  /** Those without the points beside a curve, for the list that they were made of. */
  private onCurve: { of: readonly OsnapKind[]; list: readonly OsnapKind[] } = { of: [], list: [] }
  /** As they were found last, by the bits of the kinds. */
  private known: { bits: number; list: readonly OsnapKind[] } = { bits: 0, list: [] }
  /** The kinds for the next point alone; an empty list means none. */
  override?: readonly OsnapKind[]

  constructor(private readonly settings: () => SnapSetting) {}

  enable(kinds: readonly string[]): void {
    for (const kind of kinds) {
      this.enabled.add(kind)
      this.disabled.delete(kind)
    }
  }
  disable(kinds: readonly string[]): void {
    for (const kind of kinds) {
      this.disabled.add(kind)
      this.enabled.delete(kind)
    }
  }
  limitTo(kinds: readonly string[]): void {
    this.only = kinds
  }
  reset(): void {
    this.enabled.clear()
    this.disabled.clear()
    this.only = []
  }

  private isOn(kind: Switch, setting: boolean): boolean {
    return !this.disabled.has(kind) && (this.enabled.has(kind) || setting)
  }

  /** In the order in which they count. The same list as long as nothing is switched. */
  get list(): readonly OsnapKind[] {
    if (this.override) return this.override
    const { isActive, snapOptions } = this.settings().objectSnap
    let bits = 0
    snapKinds.forEach((kind, i) => {
      // Where the user doesn't snap, what a command prefers doesn't count either.
      const isWanted = isActive && this.isOn(kind, snapOptions.includes(kind))
      const isOn = this.only.length ? this.only.includes(kind) : isWanted
      if (isOn) bits |= 1 << i
    })
    if (bits !== this.known.bits) this.known = { bits, list: snapKinds.filter((_kind, i) => bits & (1 << i)) }
    return this.known.list
  }
  /** Where a place on a curve is wanted. What the user has chosen for this point alone holds all the same. */
  get listOnCurve(): readonly OsnapKind[] {
    const { list } = this
    if (this.override) return list
    if (this.onCurve.of !== list) this.onCurve = { of: list, list: list.filter((kind) => !besideCurve.includes(kind)) }
    return this.onCurve.list
  }
  /** Whether the list was chosen for this very point, so that everything in it is wanted. */
  get isChosen(): boolean {
    return this.override !== undefined || this.only.length > 0
  }
  /** On only because the running command has switched it on. */
  isOfCommand(kind: OsnapKind): boolean {
    const { isActive, snapOptions } = this.settings().objectSnap
    return !this.isChosen && this.enabled.has(kind) && !(isActive && snapOptions.includes(kind))
  }
  get ortho(): boolean {
    return this.isOn(ConstraintSnapEnum.ortho, this.settings().ortho.isActive)
  }
  get polar(): boolean {
    return !this.ortho && this.isOn(ConstraintSnapEnum.polar, this.settings().polar.isActive)
  }
}
