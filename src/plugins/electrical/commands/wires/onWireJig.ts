/*
 * Common ground for jigs that put marks on wires: it finds the wire at a point, sets up the prompt
 * for it and keeps the picked place for the subclass.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from '../../objects/wires/planeWiring.ts'

export interface PlaceOnWire {
  wire: DbPlaneWiring
  point: Point
}

/** Marks wires where they are clicked, one after the other. */
export abstract class OnWireJig<P extends object, D> extends ParamsJig<P, D> {
  protected place?: PlaceOnWire

  protected wireAt(point: Point | undefined): PlaceOnWire | undefined {
    const select = this.view.getSelectUtil().setFilterFunction((one) => isDbPlaneWiring(one) && !one.locked)
    // Locked wires are filtered out. The returned point is the nearest one on the wire, not the
    // click itself: beside a level wire at y 500, (300,503) becomes (300,500).
    const wire = point && select.getEntityByPos(point)
    return isDbPlaneWiring(wire) && point ? { wire, point: wire.toGeo().getNearest(point).snapPos } : undefined
  }

  protected askForWire(message: string): void {
    // Subclasses with further stages have to turn snapping on again themselves.
    this.setIsUseSnapControls(false)
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text(message))
  }

  /** Says so when there is none. */
  protected takeWire(source: StepSource): boolean {
    if (source !== 'click') return false
    // Overwritten even when no wire is found, so a place from an earlier click cannot linger.
    this.place = this.wireAt(this.acquirePoint()?.point)
    if (!this.place && !this.isLockedAt(isDbPlaneWiring)) this.setHint(this.text('electrical.wires.noWire'))
    return this.place !== undefined
  }
}
