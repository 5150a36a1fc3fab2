import { EventManager } from '#common/events.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { enterTable } from '#database/core/tables/tables.ts'
import { DbUCS, type UcsAttrs } from '#database/core/tables/ucs.ts'
import type { CoordinateService } from '#editor/ports.ts'
import { LocalViewports } from '#editor/view/localViewports.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross } from '#geometry/base/vec.ts'
import type { ViewHost } from '../framework/host.ts'

const ACTIVE_VIEWPORT = '*Active'
/** Steps of this name may change the system in use. */
export const COMMIT_NAME = 'switchToCS'

const sameAxes = (a: Partial<UcsAttrs>, b: UcsAttrs): boolean =>
  (['origin', 'xDir', 'yDir'] as const).every((key) => a[key]?.x === b[key].x && a[key]?.y === b[key].y)

/** The user coordinate systems of one view. Without one in use, points are those of the world. */
export class Coordinate implements CoordinateService {
  currentUCS?: DbUCS
  /** Stands for the unnamed system, of which the drawing keeps only a record. */
  private tempUCS?: DbUCS
  readonly events = { CoordinateChanged: new EventManager<[ucs: DbUCS | undefined]>() }

  constructor(readonly drawingView: ViewHost) {
    // An undone switch is a switch too. That of a colleague is his own affair.
    drawingView.drawing.events.onCompleteCommit.addEventListener((_actions, commandName) => {
      if (commandName.endsWith(`-${COMMIT_NAME}`)) this.readCurrent()
    })
  }

  private get drawing() {
    return this.drawingView.drawing
  }
  /** Made anew each time, so that nobody shares it. */
  get emptyUnnamedUCS(): UcsAttrs {
    const record: Record<keyof UcsAttrs, unknown> = {
      xDir: { x: 1, y: 0, z: 0 },
      isCurrent: false,
      parent_id: this.drawing.id,
      origin: { x: 0, y: 0 },
      name: null,
      yDir: { x: 0, y: 1, z: 0 },
      cid: null,
    }
    return record as unknown as UcsAttrs
  }
  private get viewport(): DbObject | undefined {
    const { viewports } = this.drawing
    return viewports.find(({ attrs }) => attrs.name === ACTIVE_VIEWPORT) ?? viewports[0]
  }

  // ----- directions and points -----

  /** The one by which points and directions go. Paper has no axes of its own. */
  get ucsHere(): DbUCS | undefined {
    const { activeLayout, isActiveViewPort } = this.drawing
    return activeLayout && !isActiveViewPort ? undefined : this.currentUCS
  }
  get currentRotate(): number {
    return toDegree(this.currentAngle)
  }
  get currentAngle(): number {
    return angleOf(this.ucsHere)
  }

  /** Coordinates that came as text, for display, go back as text, rounded to whole numbers. */
  applyToPoint<P extends { x: number | string; y: number | string }>(point: P, type: 'UCS' | 'WCS'): P {
    const { ucsHere: ucs } = this
    if (!ucs || !point) return point
    const from = { x: Number(point.x), y: Number(point.y) }
    const { x, y } = type === 'UCS' ? ucs.applyToUCS(from) : ucs.applyToWCS(from)
    return (typeof point.x === 'string' ? { x: x.toFixed(0), y: y.toFixed(0) } : { x, y }) as P
  }
  getUCSPoint(point: Point): Point {
    return this.applyToPoint(point, 'UCS')
  }
  getWCSPoint(point: Point): Point {
    return this.applyToPoint(point, 'WCS')
  }

  // ----- choosing a system -----

  /** What the user can choose from: the named systems, and the unnamed one where it differs from the world. */
  readUCSs(): DbUCS[] {
    const { drawing } = this
    if (!drawing) return []
    const named = [...(drawing.UCSs as DbUCS[])]
    const record = this.viewport?.attrs.ucs as UcsAttrs | undefined
    const empty = this.emptyUnnamedUCS
    if (!record?.origin || sameAxes(record, empty)) {
      this.tempUCS = undefined
      return named
    }
    const { origin, xDir, yDir } = record
    const attrs = { ...empty, origin, xDir, yDir, isCurrent: true }
    if (this.tempUCS) this.tempUCS.replaceAttrs({ ...this.tempUCS.attrs, ...attrs }, true)
    else this.tempUCS = new DbUCS(attrs, drawing)
    return [...named, this.tempUCS]
  }
  get UCSs(): DbUCS[] {
    return this.readUCSs()
  }

  /** Takes over what the drawing says is in use. */
  readCurrent(): void {
    const ucs = this.readUCSs().find(({ attrs }) => attrs.isCurrent)
    if (ucs !== this.currentUCS) {
      this.currentUCS = ucs
      this.events.CoordinateChanged.dispatch(ucs)
    }
    this.update()
  }

  /**
   * Puts a system in use, or the world. The change is committed, or queued in the caller's transaction, or with `false`
   * only made.
   */
  switchTo(ucs?: DbUCS, commitOrTransaction: boolean | BatchRequestTransaction = true): void {
    const { currentUCS: previous, drawing, drawingView } = this
    if (ucs !== previous) {
      const own = commitOrTransaction === true ? new BatchRequestTransaction(drawing, drawingView) : undefined
      const transaction = own ?? (typeof commitOrTransaction === 'object' ? commitOrTransaction : undefined)
      this.currentUCS = ucs
      this.setCurrent(previous, false)
      if (ucs?.isUnnamed) this.setUnnamedUcs(ucs, transaction)
      else if (previous?.isUnnamed) this.setUnnamedUcs(undefined, transaction)
      this.setCurrent(ucs, true)
      if (ucs?.isUnnamed) this.tempUCS = ucs
      const changed = [...[previous, ucs].filter((one) => one && !one.isUnnamed), this.viewport]
      if (transaction) for (const object of changed) if (object) transaction.updateEntity(object)
      void own?.commit(COMMIT_NAME)
      this.events.CoordinateChanged.dispatch(ucs)
    }
    this.update()
  }

  private setCurrent(ucs: DbUCS | undefined, isCurrent: boolean): void {
    ucs?.updateAttrs((draft) => {
      draft.isCurrent = isCurrent
    })
  }

  /** The drawing keeps the unnamed system in its viewport. */
  setUnnamedUcs(ucs?: DbUCS, transaction?: BatchRequestTransaction): void {
    const { drawing, drawingView } = this
    const target = transaction ?? new BatchRequestTransaction(drawing, drawingView)
    const viewport = this.viewport ?? this.createViewport(target)
    this.tempUCS = undefined
    viewport.updateAttrs((draft: Record<string, unknown>) => {
      const { xDir, yDir, origin } = ucs?.attrs ?? {}
      draft.ucs = ucs ? { xDir, yDir, origin, isCurrent: true, name: null } : this.emptyUnnamedUCS
    })
    this.events.CoordinateChanged.dispatch(this.currentUCS)
    target.updateEntity(viewport)
    if (!transaction) void target.commit(COMMIT_NAME)
  }

  private createViewport(transaction: BatchRequestTransaction): DbObject {
    const { drawing } = this
    const { matrix: _matrix, ...local } = new LocalViewports(drawing.id ?? '').currentViewport() ?? {}
    const viewport = transaction.newEntity<DbObject>(ObjectNameEnum.Viewport, {
      twistAngle: 0,
      parent_id: drawing.id,
      name: ACTIVE_VIEWPORT,
      lensLength: 50,
      ucsIconOn: true,
      direction: { x: 0, y: 0, z: 1 },
      reactorIds: [],
      ucs: this.emptyUnnamedUCS,
      ...local,
    })
    enterTable(drawing, viewport)
    return viewport
  }

  // ----- what the user sees of it -----

  private update(): void {
    const { drawingView } = this
    drawingView.setCursor()
    drawingView.updateCursor?.()
    this.applyToIcon()
  }

  applyToIcon(): void {
    const { currentUCS, drawing, drawingView } = this
    const { origin = { x: 0, y: 0 }, xDir, yDir } = currentUCS?.attrs ?? {}
    const isMirrored = Boolean(xDir && yDir && cross(xDir, yDir) <= 0)
    const next = { translate: { ...origin }, rotate: angleOf(currentUCS), scale: { x: 1, y: isMirrored ? -1 : 1 } }
    if (JSON.stringify(next) === JSON.stringify(drawingView.coordinateSystemTransform ?? NO_TRANSFORM)) return
    drawingView.coordinateSystemTransform = next
    // On a sheet the viewports show their own.
    const own = currentUCS && drawing.getCurrentViewPort()
    if (!drawing.activeLayout) drawingView.controlModelViewPortCoordinate?.(true, own)
    drawingView.rerender(true)
    drawingView.zoomIcon()
  }
}

function angleOf(ucs: DbUCS | undefined): number {
  const x = ucs?.attrs.xDir
  return x ? Math.atan2(x.y, x.x) : 0
}

const NO_TRANSFORM = { translate: { x: 0, y: 0 }, rotate: 0, scale: { x: 1, y: 1 } }
