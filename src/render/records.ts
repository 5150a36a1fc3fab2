/*
 * Carries geometries to plain data and back. The writer walks a geometry from the top down, asks
 * the kind table how to take each leaf apart, and gathers block content and letter shapes in maps
 * shared by all the records it makes. The reader is filled with those blocks and letters, then
 * builds geometries from records by the same table and serves the letter shapes as a glyph source.
 * Packing and unpacking of points sits between the two, so a change to one direction needs its
 * counterpart in the other.
 */
import type { BlockTransform, RenderGeometry } from '#database/core/renderer.ts'
import type { MatrixRecord, Point } from '#geometry/types.ts'
import type { GlyphFont, GlyphShape, GlyphSource } from './canvas.ts'
import type { Clip } from './clip.ts'
import { DashPolylineGeometry } from './geometry/dashPolylineGeometry.ts'
import { GEOMETRY_TYPE } from './geometry/geometryType.ts'
import { GpuGeometry, LeafGeometry } from './geometry/gpuGeometry.ts'
import { HatchPatternGeometry } from './geometry/hatchPatternGeometry.ts'
import { IconGeometry } from './geometry/iconGeometry.ts'
import { ImageGeometry } from './geometry/imageGeometry.ts'
import { LineGeometry } from './geometry/lineGeometry.ts'
import { MeshGeometry } from './geometry/meshGeometry.ts'
import { NormalLineGeometry } from './geometry/normalLineGeometry.ts'
import { PointGeometry } from './geometry/pointGeometry.ts'
import { PolylineGeometry } from './geometry/polylineGeometry.ts'
import type { Look, PictureSource } from './geometry/target.ts'
import { TextGeometry } from './geometry/textGeometry.ts'
import { BlockGeometry } from './blockGeometry.ts'
import { type FontLetter, getTextExtractKey } from './letters.ts'
import { GpuRenderer } from './renderer.ts'

/** A geometry as plain data, from which a later visit to the drawing makes it again. */
export interface GeometryRecord {
  /** The kind of geometry; a "container" groups others. */
  type: string
  isEntity?: boolean
  displayInTopLevel?: boolean
  /**
   * Present on leaves alone: the reader tells a leaf from a group by it.
   */
  look?: Look
  /** What the kind of geometry holds besides. */
  rest?: unknown[]
  /** Parts of a group, or what stands beside the content of a block. */
  children?: GeometryRecord[]
  transform?: MatrixRecord
  mask?: unknown
  extractId?: string
  blockTransform?: BlockTransform
  boundary?: unknown
}

interface LeafKind {
  type: string
  make: new (look: Look, ...rest: any[]) => LeafGeometry
  rest(geometry: LeafGeometry): unknown[]
}

/**
 * The type parameter A ties the list from rest to the constructor's arguments after the look, so a
 * wrong order or a missing value fails to compile. The cast then drops these types to let all
 * kinds share one table.
 */
const leaf = <T extends LeafGeometry, A extends unknown[]>(
  type: string,
  make: new (look: any, ...rest: A) => T,
  rest: (geometry: T) => [...A],
) => ({ type, make, rest }) as unknown as LeafKind

/**
 * Each list is spread into the constructor when read, so its order is part of the stored format,
 * and so is the type's name. Changing either makes records already written unreadable or wrong.
 */
const leaves = [
  leaf(GEOMETRY_TYPE.line, NormalLineGeometry, (g) => [g.runs]),
  leaf('polyline', PolylineGeometry, (g) => [g.items, g.closed, g.scale]),
  leaf(GEOMETRY_TYPE.dashPolyline, DashPolylineGeometry, (g) => [g.items, g.closed, g.scale]),
  leaf(GEOMETRY_TYPE.mesh, MeshGeometry, (g) => [g.area, g.gradient]),
  leaf(GEOMETRY_TYPE.point, PointGeometry, (g) => [g.point, g.pointSize]),
  leaf(GEOMETRY_TYPE.ray, LineGeometry, (g) => [g.base, g.dir, g.both]),
  leaf(GEOMETRY_TYPE.patternMesh, HatchPatternGeometry, (g) => [g.patterns, g.loops]),
  leaf(GEOMETRY_TYPE.text, TextGeometry, (g) => [g.runs]),
  leaf(GEOMETRY_TYPE.image, ImageGeometry, (g) => [g.frame, g.source]),
  leaf(GEOMETRY_TYPE.icon, IconGeometry, (g) => [g.position, g.triangles]),
]
/**
 * Keyed by the exact class: a subclass of a listed geometry isn't found and needs a row of its
 * own.
 */
const kindOf = new Map<unknown, LeafKind>(leaves.map((kind) => [kind.make, kind]))
const kindNamed = new Map(leaves.map((kind) => [kind.type, kind]))

const plainMatrix = ({ a, b, c, d, tx, ty }: MatrixRecord): MatrixRecord => ({ a, b, c, d, tx, ty })

/**
 * Exactly two keys are asked for, since a row has room for x and y alone. A point with a third
 * field stays an object and keeps it.
 */
const isPoint = (value: unknown): value is Point => {
  const { x, y } = (value ?? {}) as Partial<Point>
  return typeof x === 'number' && typeof y === 'number' && Object.keys(value as object).length === 2
}

/** Lists of points become rows of numbers: a third of the size, and read much sooner. */
function pack(value: unknown): unknown {
  if (Array.isArray(value)) {
    if (!value.length || !value.every(isPoint)) return value.map(pack)
    // Two numbers to a point: (1, 2) and (3, 4) become the row 1, 2, 3, 4, which takes 32 bytes.
    const row = new Float64Array(2 * value.length)
    for (let i = 0; i < value.length; i++) row.set([value[i].x, value[i].y], 2 * i)
    return row
  }
  if (typeof value !== 'object' || value === null) return value
  const packed: Record<string, unknown> = {}
  for (const [key, part] of Object.entries(value)) if (part !== undefined) packed[key] = pack(part)
  return packed
}

/** Files give rows of numbers back as bytes. The record itself is changed: nobody else holds it. */
function unpack(value: unknown): unknown {
  if (typeof value !== 'object') return value
  // An undefined entry in a list is written as nil to keep the places of those after it, and comes
  // back as null. Made undefined again, it lets a constructor use its default.
  if (value === null) return undefined
  if (ArrayBuffer.isView(value)) return unpackPoints(value)
  const fields = value as Record<string, unknown>
  for (const key in fields) if (typeof fields[key] === 'object') fields[key] = unpack(fields[key])
  return value
}

function unpackPoints({ buffer, byteOffset, byteLength }: ArrayBufferView): Point[] {
  // A view over the bytes may begin anywhere in the file's buffer, where a Float64Array would
  // demand an offset that is a multiple of 8. DataView reads from any offset.
  const row = new DataView(buffer, byteOffset, byteLength)
  const points: Point[] = []
  for (let i = 0; i < byteLength; i += 16) points.push({ x: row.getFloat64(i, true), y: row.getFloat64(i + 8, true) })
  return points
}

export interface RecordHost {
  glyphs: GlyphSource | undefined
  /** Where a picture lies, without anything that belongs to this session; nothing when that isn't known. */
  pathOf(address: string): string | undefined
  /** Whether the content of a block belongs to the drawing. */
  isOwn(block: string): boolean
}

/** Turns geometries into records. What many of them use is written once: block content and letters. */
export class RecordWriter {
  readonly blocks = new Map<string, GeometryRecord[]>()
  readonly letters = new Map<string, GlyphShape>()
  private readonly foreignBlocks = new Set<string>()
  /**
   * Gathers over one walk: set by any part that is foreign, and put aside while the content of a
   * block is looked at.
   */
  private isForeign = false

  constructor(private readonly host: RecordHost) {}

  /** Foreign is what may look different on the next visit although nobody changed the drawing. */
  geometryToObject(geometry: RenderGeometry): { record: GeometryRecord; isForeign: boolean } {
    this.isForeign = false
    const record = this.record(geometry as GpuGeometry)
    return { record, isForeign: this.isForeign }
  }

  private record(geometry: GpuGeometry): GeometryRecord {
    const record = geometry instanceof LeafGeometry ? this.leaf(geometry) : this.group(geometry)
    const { transform, mask, isEntity, displayInTopLevel } = geometry
    // Flags are written only when set; the reader leaves the geometry's own default where one is
    // absent.
    if (isEntity) record.isEntity = true
    if (displayInTopLevel) record.displayInTopLevel = true
    if (transform) record.transform = plainMatrix(transform)
    if (mask) record.mask = pack(mask)
    return record
  }

  private group(geometry: GpuGeometry): GeometryRecord {
    if (!(geometry instanceof BlockGeometry))
      return { type: 'container', children: geometry.geometries.map((child) => this.record(child)) }
    const { extractId, blockTransform, annotations, boundary } = geometry
    this.content(geometry)
    const children = annotations.map((child) => this.record(child))
    return { type: GEOMETRY_TYPE.blockReference, extractId, blockTransform, children, boundary: pack(boundary) }
  }

  private content({ extractId, content }: BlockGeometry): void {
    if (!this.blocks.has(extractId)) {
      // The block is judged by itself: the flag starts anew for its content, and what was found
      // before it is put back afterwards. Otherwise a foreign picture drawn earlier would mark
      // this block as foreign for good.
      const before = this.isForeign
      this.isForeign = !this.host.isOwn(extractId)
      const records: GeometryRecord[] = []
      // Entered before its content is walked, so a block met again inside itself finds the entry
      // and the walk ends. It also puts a block ahead of those nested in it.
      this.blocks.set(extractId, records)
      for (const geometry of content) records.push(this.record(geometry))
      if (this.isForeign) this.foreignBlocks.add(extractId)
      this.isForeign = before
    }
    // Stands outside the condition because later uses skip the walk, yet have to be foreign just
    // as the first one was.
    if (this.foreignBlocks.has(extractId)) this.isForeign = true
  }

  private leaf(geometry: LeafGeometry): GeometryRecord {
    const { type, rest } = kindOf.get(geometry.constructor) as LeafKind
    const record: GeometryRecord = { type, look: geometry.look, rest: rest(geometry) }
    // Replaces the source before packing, so that the address of this session doesn't reach the
    // record.
    if (geometry instanceof ImageGeometry) record.rest = [geometry.frame, this.picture(geometry.source)]
    if (geometry instanceof TextGeometry) this.spell(geometry)
    record.rest = pack(record.rest) as unknown[]
    return record
  }

  private picture({ sourceId, sourceHref = '' }: PictureSource): PictureSource {
    const path = sourceHref.startsWith('data:') ? sourceHref : this.host.pathOf(sourceHref)
    if (path === undefined) this.isForeign = true
    return { sourceId, sourceHref: path }
  }

  private spell({ runs }: TextGeometry): void {
    for (const run of runs) {
      const { fontFamily, bold, italic } = run
      // Goes by code points, so a character made of two UTF-16 units is looked up whole.
      for (const character of run.text) {
        const letter: FontLetter = { character, fontFamily, bold, italic }
        const key = getTextExtractKey(letter)
        if (this.letters.has(key)) continue
        const shape = this.host.glyphs?.getGlyph(character, letter)
        // A letter without a shape gets no entry, and the reader's getGlyph then gives undefined
        // for it.
        if (shape) this.letters.set(key, pack(shape) as GlyphShape)
      }
    }
  }
}

/** Makes geometries from records. Blocks and letters have to be there before what uses them is shown. */
export class RecordReader implements GlyphSource {
  /** Keeps the content of blocks. */
  private readonly renderer = new GpuRenderer('')
  private readonly letters = new Map<string, GlyphShape>()

  constructor(private readonly addressOf: (path: string) => string) {}

  addBlock(extractId: string, content: GeometryRecord[]): void {
    const geometries = content.map((record) => this.objectToGeometry(record))
    this.renderer.setExtract(extractId, geometries)
  }

  addLetter(key: string, shape: GlyphShape): void {
    this.letters.set(key, unpack(shape) as GlyphShape)
  }

  getGlyph(character: string, font: GlyphFont): GlyphShape | undefined {
    return this.letters.get(getTextExtractKey({ ...font, character }))
  }

  /**
   * Uses the record up: unpacking changes its lists in place, and a picture's path is replaced by
   * its address there. Read twice, the same record would send that address through addressOf
   * again.
   */
  objectToGeometry(record: GeometryRecord): GpuGeometry {
    const { isEntity, displayInTopLevel, transform, mask } = record
    const geometry = record.look ? this.leaf(record) : this.group(record)
    if (isEntity) geometry.isEntity = true
    if (displayInTopLevel) geometry.displayInTopLevel = true
    if (transform) geometry.transform = transform
    if (mask) geometry.mask = unpack(mask) as Clip
    return geometry
  }

  private group({ children = [], extractId, blockTransform, boundary }: GeometryRecord): GpuGeometry {
    const parts = children.map((child) => this.objectToGeometry(child))
    // Containers have neither of the two, so their children become a plain group. For a block the
    // children are its annotations, while the content comes from the renderer by extractId.
    if (!extractId || !blockTransform) return new GpuGeometry(parts)
    return this.renderer.newBlockGeometry(extractId, blockTransform, parts, unpack(boundary) as Point[] | undefined)
  }

  private leaf({ type, look, rest }: GeometryRecord): LeafGeometry {
    const { make } = kindNamed.get(type) as LeafKind
    const parts = unpack(rest) as unknown[]
    if (type === GEOMETRY_TYPE.image) {
      // Place 1 is the source, as the image row of the table lists the frame first. Data addresses
      // carry the picture themselves and stay as they are.
      const source = parts[1] as PictureSource
      const path = source.sourceHref
      if (path && !path.startsWith('data:')) source.sourceHref = this.addressOf(path)
    }
    return new make(look as Look, ...parts)
  }
}
