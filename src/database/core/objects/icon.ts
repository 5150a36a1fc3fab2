import type { Point } from '#geometry/base/types.ts'
import type { IconKind } from './enums.ts'

/** A mark of constant size on the canvas: a grip, a snap or tracking mark, a coordinate system. */
export class DbIcon {
  /** Written by the canvas when it shows the icon. */
  meshId?: string | number

  constructor(
    readonly type: IconKind,
    public position: Point,
    /** Degrees. */
    public rotate = 0,
    public scaleX = 1,
    public scaleY = 1,
    public color?: string,
  ) {}

  static createByPoints(
    _drawing: unknown,
    type: IconKind,
    points: (Point & { scaleX?: number; scaleY?: number; rotate?: number; type?: IconKind })[],
  ): DbIcon[] {
    return points.map((p) => new DbIcon(p.type ?? type, { x: p.x, y: p.y }, p.rotate, p.scaleX, p.scaleY))
  }

  static checkRepeat(icon: DbIcon, shown: Iterable<DbIcon>): boolean {
    for (const other of shown) {
      if (
        other.type === icon.type &&
        other.position.x === icon.position.x &&
        other.position.y === icon.position.y &&
        other.rotate === icon.rotate
      )
        return true
    }
    return false
  }
}
