/*
 * Turns the geometry of an entity into an item of plain records, and collects the block content
 * and letters that it refers to as items of their own. `geometryToObject` walks the geometry, and
 * `takeShared` then hands over what was collected on the way. One writer serves many entities: it
 * remembers what it has shared, so a later entity adds only what is new. The walk also finds out
 * whether something in the entity is foreign, which gives its item the status "passing".
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { RenderGeometry } from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { BlockGeometry } from '../blockGeometry.ts'
import type { GlyphSource } from '../canvas.ts'
import { GEOMETRY_TYPE } from '../geometry/geometryType.ts'
import { type GpuGeometry, LeafGeometry } from '../geometry/gpuGeometry.ts'
import { ImageGeometry } from '../geometry/imageGeometry.ts'
import type { Look } from '../geometry/target.ts'
import { TextGeometry } from '../geometry/textGeometry.ts'
import { type FontLetter, getTextExtractKey } from '../letters/letters.ts'
import { pack } from './packing.ts'
import { type CacheItem, CONTAINER, type GeometryRecord, kindOf, type LeafKind } from './record.ts'
import { blockItemId, letterItemId, OF_BACKGROUND } from './shared.ts'
import { compressContainer, getMaskSaveData, transformGeoCache } from './transforms.ts'

export interface WriterHost {
  glyphs: GlyphSource | undefined
  background: string
  /** Where a picture lies, without anything that belongs to this session; nothing when that isn't known. */
  pathOf(address: string): string | undefined
  /** Whether the content of a block belongs to the drawing. */
  isOwn(block: string): boolean
}

/**
 * Shared items have no place of their own in the drawing, but every item needs a box.
 */
const NO_BOX: Bbox = { minX: 0, minY: 0, maxX: 0, maxY: 0 }

/** Turns geometries into records. What many of them use is written once: block content and letters. */
export class RecordWriter {
  /**
   * Ids of the blocks and letters shared so far. Taking the shared items doesn't clear it, or they
   * would be written again for the next entity.
   */
  private readonly written = new Set<string>()
  /**
   * The content of a block is visited once, so the outcome is kept here for entities that use the
   * block later.
   */
  private readonly foreignBlocks = new Set<string>()
  private shared: CacheItem[] = []
  /** What may look different on the next visit although nobody changed the drawing. */
  private isForeign = false

  constructor(private readonly host: WriterHost) {}

  geometryToObject(entity: Pick<DbEntity, 'id' | 'order' | 'bbox'>, geometry: RenderGeometry): CacheItem {
    // The mark belongs to one entity; one left over from the entity before would make this one
    // "passing" too.
    this.isForeign = false
    const geos = this.toObjects([geometry as GpuGeometry])
    const order = entity.order === Number.MAX_VALUE ? undefined : entity.order
    const status = this.isForeign ? 'passing' : undefined
    return { id: entity.id as string, geos, bbox: entity.bbox(), order, status }
  }

  /** What the items since the last call need besides. */
  takeShared(): CacheItem[] {
    const { shared } = this
    // A new list is begun instead of emptying the old one, which now belongs to the caller.
    if (shared.length) this.shared = []
    return shared
  }

  private share(id: string, geos: unknown): void {
    this.shared.push({ id, geos: geos as GeometryRecord[], bbox: NO_BOX })
  }

  private toObjects(geometries: readonly GpuGeometry[]): GeometryRecord[] {
    // Packing comes last, because moving a mask needs its points as objects and not as rows of
    // numbers.
    return pack(compressContainer(geometries.map((geometry) => this.toObject(geometry)))) as GeometryRecord[]
  }

  private toObject(geometry: GpuGeometry): GeometryRecord {
    const record = this.contentOf(geometry)
    const { transform, mask, isEntity, displayInTopLevel } = geometry
    if (isEntity) record.isEntity = true
    if (displayInTopLevel) record.displayInTopLevel = true
    // The transform goes in before the mask is set. The other way round, `transformGeoCache` would
    // move the mask by the geometry's own transform, which doesn't apply to it.
    if (transform) transformGeoCache(record, Matrix.create(transform).toArray())
    if (mask) record.mask = getMaskSaveData(mask)
    return record
  }

  private contentOf(geometry: GpuGeometry): GeometryRecord {
    // Text and pictures are asked for before leaves in general, since they end in `meshToObject`
    // as well but have letters to share or an address to replace first.
    if (geometry instanceof TextGeometry) return this.textGraphicToObject(geometry)
    if (geometry instanceof ImageGeometry) return this.spriteToObject(geometry)
    if (geometry instanceof LeafGeometry) return this.meshToObject(geometry)
    if (geometry instanceof BlockGeometry) return this.blockToObject(geometry)
    return this._containerToObjet(geometry)
  }

  private _containerToObjet({ geometries }: GpuGeometry): GeometryRecord {
    return { type: CONTAINER, children: geometries.map((child) => this.toObject(child)) }
  }

  private blockToObject(geometry: BlockGeometry): GeometryRecord {
    const { extractId, blockTransform, annotations, boundary } = geometry
    this.writeBlock(geometry)
    const children = annotations.map((child) => this.toObject(child))
    return { type: GEOMETRY_TYPE.blockReference, extractId, blockTransform, children, boundary }
  }

  private writeBlock({ extractId, content }: BlockGeometry): void {
    const id = blockItemId(extractId)
    if (!this.written.has(id)) {
      // Noted before the content is visited, so that a block that contains itself, directly or
      // through others, ends here instead of recursing without end.
      this.written.add(id)
      const before = this.isForeign
      this.isForeign = !this.host.isOwn(extractId)
      // The content is converted before `share` runs, so the items of blocks nested in it are
      // added ahead of this one.
      this.share(id, this.toObjects(content))
      // Foreign content spreads outwards: if an own block contains a foreign one, visiting the
      // content sets the mark, and the outer block is noted as foreign too.
      if (this.isForeign) this.foreignBlocks.add(extractId)
      // What was known about the entity before the block is put back; the check below then adds
      // the block's own part, on first use and on later ones alike.
      this.isForeign = before
    }
    if (this.foreignBlocks.has(extractId)) this.isForeign = true
  }

  private meshToObject(geometry: LeafGeometry): GeometryRecord {
    // The lookup goes by the exact class, so each kind of leaf needs its own entry in `kindOf`.
    const { type, rest } = kindOf.get(geometry.constructor) as LeafKind
    return { type, look: this.lookOf(geometry), rest: rest(geometry) }
  }

  /** What covers things in the colour of the background does so on another one too. */
  private lookOf({ look }: LeafGeometry): Look {
    // A colour that merely happens to equal the background is kept; it has to be fixed as well.
    // Case is ignored, so `#FFFFFF` matches `#ffffff`.
    const isCover = look.fixColor && look.color.toLowerCase() === this.host.background.toLowerCase()
    return isCover ? { ...look, color: OF_BACKGROUND } : look
  }

  private spriteToObject(geometry: ImageGeometry): GeometryRecord {
    const { sourceId, sourceHref = '' } = geometry.source
    const path = sourceHref.startsWith('data:') ? sourceHref : this.host.pathOf(sourceHref)
    if (path === undefined) this.isForeign = true
    // The `rest` from `meshToObject` still has the source with its session address, and is
    // therefore replaced.
    return { ...this.meshToObject(geometry), rest: [geometry.frame, { sourceId, sourceHref: path }] }
  }

  private textGraphicToObject(geometry: TextGeometry): GeometryRecord {
    for (const { text, fontFamily, bold, italic } of geometry.runs)
      for (const character of text) this.writeLetter({ character, fontFamily, bold, italic })
    return this.meshToObject(geometry)
  }

  private writeLetter(letter: FontLetter): void {
    const id = letterItemId(getTextExtractKey(letter))
    if (this.written.has(id)) return
    const shape = this.host.glyphs?.getGlyph(letter.character, letter)
    // A letter without a shape isn't noted as written, so the next text that uses it asks for it
    // again.
    if (!shape) return
    this.written.add(id)
    this.share(id, [pack(shape)])
  }
}
