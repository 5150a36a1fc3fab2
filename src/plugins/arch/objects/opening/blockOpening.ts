/*
 * Makes a library block behave as an opening that belongs to a wall. The link is the wallId in its
 * attributes, which hostWall resolves afresh at each reading; depth, ports and shape build on that
 * wall. In a straight wall the block draws as other blocks do, while in a round one its lines are
 * bent first and drawn one by one.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { type BlockReferenceAttrs, DbBlockReference } from '#database/entities/block/reference.ts'
import type { GeoArc } from '#geometry/arc/arc.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { HostWall } from '../../shared/contacts.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { bentRound } from './bending.ts'
import { GeoDoorWindow, type OpeningRecord, portsOf } from './geoDoorWindow.ts'
import { followWallsOf } from './hosting.ts'
import { isWall } from '../wall/wallProps.ts'
import { thicknessOf } from './openingProps.ts'

interface BlockOpeningAttrs extends BlockReferenceAttrs {
  name?: string
  tag?: string
  wallId?: string | null
}

/** A door or window that is a plain block of the library, as older drawings have them. */
export class DbDoorWindow extends DbBlockReference {
  static override readonly typeName: string = ArchObjectNameEnum.DoorWindow
  static override readonly refs = [{ path: 'wallId', lone: 'drop' as const }]

  private get own(): BlockOpeningAttrs {
    return this.attrs as BlockOpeningAttrs
  }

  /** Its texts are objects of their own; the record names them. */
  override beforeSetAttrs(record: BlockReferenceAttrs): BlockReferenceAttrs {
    // Texts arrive as identifiers or as whole records, from annos and from the nested entities.
    // Records with an id become nested annotations, and annos is emptied for the call to super, so
    // that it doesn't receive them twice.
    const { fields, others } = DbBlockReference.splitNestedEntities(record)
    const texts: (string | ObjectAttrs)[] = [...(record.annos ?? []), ...fields]
    const records = texts.filter((text): text is ObjectAttrs => typeof text !== 'string' && Boolean(text?.id))
    const nestedEntities = [...others, ...records.map((text) => ({ ...text, typeName: ObjectNameEnum.Annotation }))]
    const filled = super.beforeSetAttrs({
      customType: ArchObjectNameEnum.DoorWindow,
      tag: '',
      ...record,
      annos: [],
      nestedEntities,
    } as BlockReferenceAttrs)
    // Afterwards annos holds identifiers only: 'a' stays, a record with the id 'b' becomes 'b',
    // and one without an id drops out.
    const names = texts.flatMap((text) => (typeof text === 'string' ? text : (text?.id ?? [])))
    return { ...filled, annos: names as unknown as ObjectAttrs[] }
  }

  override onInitialized(): void {
    followWallsOf(this._drawing)
  }

  // ----- its wall -----

  get hostWall(): HostWall | undefined {
    // An id whose wall is gone or destroyed counts as no wall, though the id itself stays in the
    // attributes.
    const { wallId } = this.own
    const wall = wallId ? this._drawing.getObject(wallId) : undefined
    return isWall(wall) && !wall.isDestroyed() ? wall : undefined
  }
  setWall(wallId: string): void {
    // A missing or null id equals the empty one, so leaving a wall twice changes nothing the
    // second time.
    if ((this.own.wallId ?? '') !== wallId) this.replaceAttrs({ ...this.attrs, wallId } as BlockReferenceAttrs)
  }
  removeRefWall(_wall?: DbEntity): void {
    this.setWall('')
  }
  override getRefEntities(models: DbEntity[]): DbEntity[] {
    const wall = this.hostWall
    return wall && !models.includes(wall) ? [wall] : []
  }
  /** Moved or deleted without its wall, it leaves the wall. */
  override updateRefEntities(models: DbEntity[]): DbEntity[] {
    const wall = this.hostWall
    if (!wall || models.includes(wall)) return super.updateRefEntities(models)
    // Both ends of the link are undone. The wall must be fetched before this, since hostWall finds
    // nothing once the id is cleared; it is returned because it has changed as well.
    this.removeRefWall(wall)
    wall.removeRefDoorWindow(this)
    return [wall]
  }

  // ----- place -----

  /** Windows are as deep as their wall. */
  getSy(): number {
    const { sy, name, symbolId } = this.own
    const wall = name === doorWindowTypes.window ? this.hostWall : undefined
    const box = wall && (this._drawing.getSymbol(symbolId) as { bbox?(): Bbox } | undefined)?.bbox?.()
    // Without a wall, a thickness or a box of some extent, the stored scale holds, which also
    // avoids a division by zero. A wall 240 thick and a box 1000 wide in x give 0.24.
    return wall && thicknessOf(wall) && box && box.maxX > box.minX ? thicknessOf(wall) / (box.maxX - box.minX) : sy
  }
  override get calculateSy(): number {
    return this.getSy() || 1
  }
  getBbox(): Bbox {
    return this.bbox()
  }
  private get record(): OpeningRecord {
    const { position, rotate, sx, name } = this.own
    // The scale comes from getSy, so the ports follow the thickness of the wall and not the stored
    // value.
    return { position, rotate, sx, sy: this.getSy(), name, symbol: this.definition?.attrs }
  }
  portPos({ relative = false }: { relative?: boolean } = {}) {
    const { leftPortPos, rightPortPos } = portsOf(this.record, relative)
    return { leftPortPos: leftPortPos ?? null, rightPortPos: rightPortPos ?? null }
  }
  override mirror(p1: Point, p2: Point): this {
    super.mirror(p1, p2)
    return this
  }

  // ----- in a round wall -----

  isArcSymbol(): boolean {
    const wall = this.hostWall
    return wall !== undefined && GeoDoorWindow.isArcSymbol(this.record, wall.customedProps)
  }

  override entities(basePoint?: Point, sx?: number, sy?: number, rotate?: number): DbEntity[] {
    // A caller that gives a base point gets the plain block, even in a round wall.
    const wall = basePoint ? undefined : this.hostWall
    if (!wall || !this.isArcSymbol()) return super.entities(basePoint, sx, sy, rotate)
    // The cast needs isArcSymbol to hold only where the middle line is an arc. Only the
    // definition's lines are bent; the texts are added as they are.
    const arc = wall.getMidLine().toGeo() as GeoArc
    return [...bentRound(arc, this.definitionEntities(), this), ...this.handleRenderAnnos()]
  }
  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    if (!this.isArcSymbol()) return super.draw(renderer, options, style)
    const look = this.getRenderStyle()
    const shown = this.entities().filter((entity) => entity.display)
    return renderer.drawSubGeometries(
      shown.map((entity) => {
        // The bent lines are made anew at each call, so the block's style has to be handed to each
        // before it draws.
        entity.setParentStyle(look)
        return entity.draw(renderer, options, style)
      }),
    )
  }
}
