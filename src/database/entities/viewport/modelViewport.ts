/*
 * Shows part of a model again elsewhere, at its own scale. Source entities are looked up through
 * the outline's box, copied, and placed by one matrix built from the source position, the shown
 * position and the scale. The copies are made on first demand and kept by source. From then on a
 * listener on completed commits renews those whose source has changed, and the entity asks for an
 * update if anything differs. Drawing and hit tests work on the copies inside the placed outline,
 * while moving, turning or scaling the detail changes nothing but its position and scale.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import { DbEntity, type EntityAttrs, type GripPoint } from '#database/core/objects/entity.ts'
import type { EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { bboxContain } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, sub, transform } from '#geometry/base/vec.ts'
import { ConnectRelationshipUtil } from '../block/connectedCopies.ts'
import { seenPart } from '../block/clip.ts'
import { isDrawn } from '../block/content.ts'
import { place } from '../block/copies.ts'
import { meetsRect } from '../block/hits.ts'
import { combined } from '../block/placement.ts'
import { readCurve } from '../base/curveJson.ts'
import { mirroring, moving, scaling, similarityOf, turning } from '../base/motions.ts'

export interface ModelViewportAttrs extends EntityAttrs {
  /** The outline of what is shown, as JSON text. */
  border: string
  sourcePosition: Point
  /** Where the reference point is seen. */
  position: Point
  scale: number
}

const BORDER_COLOR = 'green'
/**
 * Leaving out details themselves keeps a detail from taking itself, or another one that shows it,
 * as a source.
 */
const notShown = new Set<string>([ObjectNameEnum.ModelViewport, ObjectNameEnum.OleImage, ObjectNameEnum.Viewport])

/**
 * Source and copy are matched by the identity of `attrs`, not by comparing values: a source counts
 * as changed as soon as it holds another attrs object.
 */
interface Copy {
  entity: DbEntity
  /** The record that the copy was made from. */
  attrs: EntityAttrs
}

/** A detail: a part of the model shown again at another place and scale, always as it is now. */
export class DbModelViewport extends DbEntity<ModelViewportAttrs> {
  static override readonly typeName: string = ObjectNameEnum.ModelViewport
  static override readonly drawingAttributeName: string = 'modelViewports'

  /** By the names of their sources. */
  declare private copies?: Map<string, Copy>
  declare private stopListening?: () => void

  override beforeSetAttrs(record: ModelViewportAttrs): ModelViewportAttrs {
    const filled = super.beforeSetAttrs(record)
    filled.sourcePosition ??= { x: 0, y: 0 }
    // This must follow the line above: without a position of its own, the detail lies exactly over
    // its source.
    filled.position ??= filled.sourcePosition
    filled.scale ||= 1
    return filled
  }

  override onAttrsChanged(keys: readonly string[]): void {
    super.onAttrsChanged(keys)
    // Position, scale or border may be among the changes, and each of them affects where copies
    // lie or which there are. So all are dropped, and the next entities() makes them anew.
    this.copies = undefined
  }

  // ----- the detail -----

  getSourceBorder(): DbEntity | undefined {
    const known = this.getCache<DbEntity>('source')
    if (known) return known
    return this.setCache('source', readCurve(this._drawing, this.attrs.border, { color: BORDER_COLOR })) ?? undefined
  }

  /** From the source to where it is shown. */
  private get matrix(): MatrixRecord {
    const { sourcePosition, position, scale } = this.attrs
    // The move is applied first, then the scaling about `position`. With source (0, 0), position
    // (100, 0) and scale 2, the point (9, 1) goes to (109, 1) and then to (118, 2).
    return combined(scaling(position, scale), moving(sub(position, sourcePosition)))
  }

  getBorder(): DbEntity | undefined {
    // A clone is placed, because the cached source outline is still needed where it is for finding
    // the sources.
    const border = this.getSourceBorder()?.clone()
    return border && place(border, this.matrix)
  }
  private get border(): DbEntity | undefined {
    return this.getCache<DbEntity>('border') ?? this.setCache('border', this.getBorder()) ?? undefined
  }

  private sources(): DbEntity[] {
    const box = this.getSourceBorder()?.bbox()
    if (!box) return []
    const drawing = this._drawing
    // A parent other than the drawing is looked up as an external reference, whose entities are
    // tested one by one. If there is none, the drawing itself is searched.
    const { parent_id } = this.attrs
    const reference =
      parent_id && parent_id !== drawing.id
        ? drawing.externalReferenceManager?.getExternalReference?.(parent_id)
        : undefined
    const found: DbEntity[] = reference
      ? (reference.entities() as DbEntity[]).filter((entity) => bboxContain(box, entity.bbox()))
      : drawing.searchEntities(box)
    return found.filter((entity) => !notShown.has(entity.typeName) && entity.display)
  }

  entities(): DbEntity[] {
    if (!this.copies) this.renew(new Map())
    this.listen()
    return [...(this.copies as Map<string, Copy>).values()].map(({ entity }) => entity)
  }

  /** Keeps the copies whose sources are as they were. Links lead from copy to copy, so the others are made together. */
  private renew(known: Map<string, Copy>): boolean {
    const sources = this.sources()
    // New sources are caught here too: they have no known copy, so the comparison is with
    // undefined.
    const changed = sources.filter((source) => known.get(source.selId)?.attrs !== source.attrs)
    const made = new ConnectRelationshipUtil(this._drawing).copyEntities(changed).entities
    const fresh = new Map(
      changed.map((source, i) => {
        // Pairing by index relies on copyEntities returning the copies in the order of `changed`.
        const copy = made[i]
        copy.status = 'temp'
        return [source.selId, { entity: place(copy, this.matrix), attrs: source.attrs }]
      }),
    )
    // With nothing changed, every source is already known, so equal counts mean the same set. A
    // smaller count means that a source has left, which has to be shown as well.
    const isSame = !changed.length && sources.length === known.size
    this.copies = new Map(sources.map(({ selId }) => [selId, (fresh.get(selId) ?? known.get(selId)) as Copy]))
    return !isSame
  }

  /** Brings the copies up to date; whether anything looks different now. */
  onSourceRangeChanged(): boolean {
    return this.renew(this.copies ?? new Map())
  }

  private listen(): void {
    // One listener is enough, and a detail whose status isn't 'normal' gets none, so a passing
    // copy doesn't stay tied to the drawing's events.
    if (this.stopListening || this.status !== 'normal') return
    const { events } = this._drawing
    this.stopListening = events.onCompleteCommit.addEventListener((actions: ActionItem[]) => {
      // Commits about this detail alone can't change its sources. Without copies there is nothing
      // to compare either: the next entities() reads the sources as they are then.
      const isOwn = actions.every(({ entity }) => entity === this)
      if (!isOwn && this.copies && this.onSourceRangeChanged()) this._drawing.updateEntity(this)
    })
  }

  override onDestroy(noRender?: boolean): void {
    this.stopListening?.()
    // Clearing the handle lets listen() register again should the detail come back into use.
    this.stopListening = undefined
    super.onDestroy(noRender)
  }

  // ----- drawing and hits -----

  override draw(renderer: EntityRenderer, options: RenderOptions): RenderGeometry {
    const { border } = this
    if (!border) return renderer.drawSubGeometries([])
    const inside = this.entities().filter((entity) => isDrawn(entity, options))
    const drawn = inside.map((entity) => entity.draw(renderer, options))
    // The outline's points clip the copies. The outline itself is drawn beside this group, not in
    // it, so it isn't cut along its own edge.
    const detail = renderer.drawSubGeometries(drawn, null, border.getTessellationPoints())
    return renderer.drawSubGeometries([border.draw(renderer, options), detail])
  }

  override calculateBbox(): Bbox {
    return this.border?.bbox() ?? super.calculateBbox()
  }
  override polygonBorder(): Point[] {
    return this.border?.polygonBorder() ?? []
  }
  override isIntersectedWith(rect: Rect): boolean {
    const { border } = this
    if (!border) return false
    if (border.isIntersectedWith(rect)) return true
    // The rectangle is first cut down to what lies inside the outline, so a copy isn't hit where
    // it reaches beyond the outline and can't be seen.
    const part = seenPart(rect, { points: border.getTessellationPoints(), isInverted: false })
    return part !== undefined && this.entities().some((entity) => meetsRect(entity, part))
  }
  override getGripPoints(): GripPoint[] {
    const { x, y } = this.attrs.position
    return [{ x, y }]
  }
  override moveGripPointsAt(_index: number, newPos: Point): void {
    this.translate(sub(newPos, this.attrs.position))
  }

  // ----- moving: only where and how large the detail is shown -----

  private placed(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // A matrix that is no similarity leaves the scale as it was. Scaling by 3 about the origin
    // takes position (100, 0) and scale 2 to (300, 0) and 6. A turn or mirroring only carries the
    // position along: the content stays upright.
    const scale = this.attrs.scale * (similarityOf(tf)?.factor ?? 1)
    this.replaceAttrs({ ...this.attrs, position: transform(this.attrs.position, tf), scale }, skipChangedKeys)
  }
  override translate(offset: Point): void {
    this.replaceAttrs({ ...this.attrs, position: add(this.attrs.position, offset) })
  }
  override rotate(angle: number, base?: Point): void {
    this.placed(turning(angle, base))
  }
  override scale(basePoint: Point, factor: number): void {
    this.placed(scaling(basePoint, factor))
  }
  override mirror(p1: Point, p2: Point): void {
    this.placed(mirroring(p1, p2))
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    this.placed(tf, skipChangedKeys)
  }
}

export const isDbModelViewport = (object: unknown): object is DbModelViewport => object instanceof DbModelViewport
