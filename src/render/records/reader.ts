/*
 * Turns cached items back into geometries that can be drawn. Block content and letters go in
 * through `addShared`, which keeps them under the key that follows the prefix of their id; the
 * item of an entity is made into one geometry by `objectToGeometry`. Both first unpack the item in
 * place, then build it recursively from its records. A block reference holds the id of its content
 * and not the content itself, while text asks `getGlyph` for its shapes.
 */
import { Matrix } from '#geometry/base/matrix.ts'
import type { GlyphFont, GlyphShape, GlyphSource } from '../canvas.ts'
import { GEOMETRY_TYPE } from '../geometry/geometryType.ts'
import { GpuGeometry, type LeafGeometry } from '../geometry/gpuGeometry.ts'
import type { Look, PictureSource } from '../geometry/target.ts'
import { getTextExtractKey } from '../letters/letters.ts'
import { GpuRenderer } from '../renderer.ts'
import { unpack } from './packing.ts'
import { type CacheItem, type GeometryRecord, kindNamed, type LeafKind } from './record.ts'
import { OF_BACKGROUND, readSharedId } from './shared.ts'
import { maskToClip } from './transforms.ts'

export interface ReaderHost {
  background: string
  addressOf(path: string): string
}

/** Makes geometries from records. Blocks and letters have to be there before what uses them is shown. */
export class RecordReader implements GlyphSource {
  /** Keeps the content of blocks. */
  private readonly renderer: GpuRenderer
  private readonly letters = new Map<string, GlyphShape>()

  constructor(private readonly host: ReaderHost) {
    this.renderer = new GpuRenderer(host.background)
  }

  /** Takes block content and letters; answers false for the item of an entity. */
  addShared({ id, geos }: CacheItem): boolean {
    const shared = readSharedId(id)
    if (!shared) return false
    const content = unpack(geos)
    // A letter item holds one shape in a list, because `geos` is a list in every item. The shape
    // is no geometry record, so it skips `toGeometries`.
    if ('letter' in shared) this.letters.set(shared.letter, (content as GlyphShape[])[0])
    else this.renderer.setExtract(shared.block, this.toGeometries(content as GeometryRecord[]))
    return true
  }

  getGlyph(character: string, font: GlyphFont): GlyphShape | undefined {
    return this.letters.get(getTextExtractKey({ ...font, character }))
  }

  /** Nothing for an item that shows nothing. */
  objectToGeometry({ geos }: CacheItem): GpuGeometry | undefined {
    const geometries = this.toGeometries(unpack(geos) as GeometryRecord[])
    // An empty list gives undefined here through `geometries[0]`, and a single geometry is
    // returned without a group around it.
    return geometries.length > 1 ? new GpuGeometry(geometries) : geometries[0]
  }

  private toGeometries(objects: readonly GeometryRecord[]): GpuGeometry[] {
    return objects.map((object) => this.toGeometry(object))
  }

  private toGeometry(object: GeometryRecord): GpuGeometry {
    const { isEntity, displayInTopLevel, transform, mask } = object
    const geometry = this.contentOf(object)
    if (isEntity) geometry.isEntity = true
    if (displayInTopLevel) geometry.displayInTopLevel = true
    if (transform) geometry.transform = Matrix.create(transform)
    if (mask) geometry.mask = maskToClip(mask)
    return geometry
  }

  private contentOf(object: GeometryRecord): GpuGeometry {
    // The writer gives a look to leaves and none to groups and block references, so its absence
    // tells that there are parts to build.
    if (!object.look) return this._objectToContainer(object)
    return object.type === GEOMETRY_TYPE.image ? this.objectToSprite(object) : this.getInnerGeometry(object)
  }

  private _objectToContainer({ children = [], extractId, blockTransform, boundary }: GeometryRecord): GpuGeometry {
    const parts = this.toGeometries(children)
    if (!extractId || !blockTransform) return new GpuGeometry(parts)
    return this.renderer.newBlockGeometry(extractId, blockTransform, parts, boundary)
  }

  /** The picture comes later, and shows then. */
  private objectToSprite(object: GeometryRecord): GpuGeometry {
    const [frame, source] = object.rest as [unknown, PictureSource]
    const { sourceId, sourceHref: path } = source
    // The record holds a path, which becomes an address of this visit. A `data:` address carries
    // the picture itself and stays as it is, and so does a path that is undefined.
    const sourceHref = path && !path.startsWith('data:') ? this.host.addressOf(path) : path
    return this.getInnerGeometry({ ...object, rest: [frame, { sourceId, sourceHref }] })
  }

  private getInnerGeometry({ type, look, rest = [] }: GeometryRecord): LeafGeometry {
    // The type has to be in `kindNamed`; for another one the destructuring throws.
    const { make } = kindNamed.get(type) as LeafKind
    const { color, ...others } = look as Look
    // `rest` holds the remaining constructor arguments in the order in which the writer's `kindOf`
    // entry listed them.
    return new make({ ...others, color: color === OF_BACKGROUND ? this.host.background : color }, ...rest)
  }
}
