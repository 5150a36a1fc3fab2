/*
 * Covers a region with a mesh in the background colour and, unless the border is off, draws the
 * region's edge after it. The points are kept in the entity's own frame: they pass through
 * `toDrawing` before drawing, and a dragged grip comes back through `toOwnFrame`. Fewer than three
 * points enclose nothing, so they give neither a template polygon nor a cover.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { DbCustomBlockEntity } from '../block/customBlockEntity.ts'

/** Whether the outline is shown; all area coverages of a drawing have the same setting. */
export const Border = { on: 'on', off: 'off' } as const
export type Border = keyof typeof Border

export interface AreaCoverageProps {
  border: Border
  /** The outline in the own frame. */
  points: Point[]
  rotate: number
  width: number
  height: number
  scale: number
}

/** Hides whatever lies beneath it, and shows nothing but its outline. */
export class DbAreaCoverage extends DbCustomBlockEntity<AreaCoverageProps> {
  static override readonly typeName = ObjectNameEnum.AreaCoverage
  static override readonly defaultProps: AreaCoverageProps = {
    border: Border.on,
    points: [],
    rotate: 0,
    width: 1,
    height: 1,
    scale: 1,
  }

  /** The outline is always there to be picked. */
  override buildTemplateEntitiesAttributes({ points }: AreaCoverageProps): TemplateRecord[] {
    return points.length > 2 ? [{ typeName: ObjectNameEnum.Polygon, points, closed: true }] : []
  }

  private get outline(): Point[] {
    return this.customedProps.points.map((p) => this.toDrawing(p))
  }

  override draw(renderer: EntityRenderer, _options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const { outline } = this
    if (outline.length < 3) return renderer.drawSubGeometries([])
    const cover = renderer.drawMeshPoints(outline, renderer.backgroundColor, { fixColor: true, bbox: this.bbox() })
    if (this.customedProps.border === Border.off) return cover
    // The first point is repeated to close the line, so a triangle is drawn with four points.
    const border = renderer.drawPoints([...outline, outline[0]], this.getDrawStyle(style))
    return renderer.drawSubGeometries([cover, border])
  }

  /**
   * Grip n is point n in the own frame, which lets `moveGripPointsAt` use the index as it comes.
   */
  override getRelativeGripPoints(): GripPoint[] {
    return this.customedProps.points.map(({ x, y }) => ({ x, y }))
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const moved = this.toOwnFrame(newPos)
    this.updateCustomedProps((props) => {
      // An index without a point changes nothing, and only x and y of the moved point are kept.
      if (props.points[index]) props.points[index] = { x: moved.x, y: moved.y }
    })
  }
}

export const isDbAreaCoverage = (object: unknown): object is DbAreaCoverage => object instanceof DbAreaCoverage
