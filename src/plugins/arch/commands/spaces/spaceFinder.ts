import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { borderAround, isBuiltOn, type SpaceBorder, type Surroundings } from '../../objects/spaces/border.ts'
import { Territory } from '../../objects/spaces/loops.ts'

/** On a sheet there are no walls, unless the user works in one of its windows. */
export const isOnSheet = ({ activeLayout, isActiveViewPort }: DbDrawing): boolean =>
  activeLayout !== undefined && activeLayout !== null && !isActiveViewPort

/** The closed space under the pointer. It is looked for anew only when the pointer has left it or something has changed. */
export class SpaceFinder {
  private found?: { border: SpaceBorder; territory: Territory }
  private readonly near: Surroundings
  private readonly unlisten: () => void

  constructor(
    drawing: DbDrawing,
    private readonly isByAxes = false,
  ) {
    this.near = (box) => drawing.searchEntities(box)
    this.unlisten = drawing.events.onCompleteCommit.addEventListener(() => this.forget())
  }

  isBuiltOn(point: Point): boolean {
    return isBuiltOn(point, this.near)
  }

  at(point: Point): SpaceBorder | undefined {
    if (this.found?.territory.holds(point)) return this.found.border
    const border = borderAround(point, this.near, { isByAxes: this.isByAxes })
    this.found = border && { border, territory: new Territory(border.loops) }
    return border
  }

  forget(): void {
    this.found = undefined
  }
  stop(): void {
    this.unlisten()
  }
}
