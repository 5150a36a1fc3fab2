import { getIdHash, idShortfyToNormal } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import type { DbExternalReferenceManager, ReferenceOverride } from '#database/core/references/externalReferences.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { contentOf } from '../block/content.ts'
import type { DbBaseExtract } from '../block/definition.ts'
import { combined, placementOf } from '../block/placement.ts'
import { type BlockReferenceAttrs, DbBlockReference } from '../block/reference.ts'

export interface ExternalReferenceAttrs extends BlockReferenceAttrs {
  isXref?: boolean
  /** Only for this drawing, not for those that refer to it. */
  isOverlaid?: boolean
  isXRefUnloaded?: boolean
  changedEntitiesAttrs?: ReferenceOverride[]
}

/** Smaller drawings are previewed as they are. */
const MANY_ENTITIES = 1000
/** Of a visible item: smaller things are left out of a preview. */
const WIDTHS = 3

/** Another drawing, inserted like a block. */
export class DbExternalReference extends DbBlockReference {
  static override readonly typeName: string = ObjectNameEnum.ExternalReference

  declare private _empty?: DbBaseExtract

  private get manager(): DbExternalReferenceManager | undefined {
    return this._drawing.externalReferenceManager as DbExternalReferenceManager | undefined
  }

  /** What it shows belongs to another drawing; it is bound, not taken apart. */
  override canSelect(mode: string): boolean {
    return mode !== 'explode' && super.canSelect(mode)
  }

  get referencedDrawing(): DbDrawing | undefined {
    return this.manager?.externalReferenceDrawing.get(this.attrs.extractId ?? '')
  }

  /** The drawing acts as the definition. While it isn't there an empty one stands in, so nothing is seen. */
  override extract(): DbBaseExtract {
    const { attrs, referencedDrawing } = this
    if (this._extract) return this._extract
    if (referencedDrawing && !(attrs as ExternalReferenceAttrs).isXRefUnloaded)
      return referencedDrawing as unknown as DbBaseExtract
    // Pictures of definitions are kept by their identifiers, and another reference may show the drawing.
    this._empty ??= this._drawing.createPreviewEntity<DbBaseExtract>(ObjectNameEnum.Extract, {
      name: '',
      nestedEntities: [],
    })
    return this._empty
  }

  /** What this reference changes of single entities, by their full names. Kept only once the drawing is there. */
  changedEntitiesAttrsMap(): Map<string, EntityAttrs> {
    const { referencedDrawing } = this
    if (!referencedDrawing) return new Map()
    const known = this.getCache<Map<string, EntityAttrs>>('overrides')
    if (known) return known
    const hash = getIdHash(referencedDrawing.sourceDrawingId ?? referencedDrawing.id ?? '') ?? ''
    const overrides = (this.attrs as ExternalReferenceAttrs).changedEntitiesAttrs ?? []
    const made = new Map(overrides.map(({ id, attrs }) => [idShortfyToNormal(id, hash), attrs as EntityAttrs]))
    this.setCache('overrides', made)
    return made
  }

  /** The names of everything in the referenced drawing that is no reference itself. */
  getEntitiesSet(): Set<string> {
    const found = new Set<string>()
    const opened = new Set<unknown>()
    const visit = (entities: readonly DbEntity[]) => {
      for (const entity of entities) {
        if (!(entity instanceof DbBlockReference)) {
          found.add(entity.selId)
          continue
        }
        const { extractId, symbolId } = entity.attrs
        const key = extractId ?? symbolId
        if (opened.has(key)) continue
        opened.add(key)
        visit(entity.definitionEntities())
      }
    }
    visit(this.referencedDrawing?.entities() ?? [])
    return found
  }

  loadLayers(): void {
    const { referencedDrawing, manager } = this
    const { extractId } = this.attrs
    if (!referencedDrawing || !manager || !extractId) return
    manager.loadLayers(manager.getAllrefDrawings(new Map([[extractId, referencedDrawing]])).values())
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
    const [own, its] = [this.attrs, target.attrs] as ExternalReferenceAttrs[]
    if (own.extractId !== its.extractId) return false
    if (Boolean(own.isOverlaid) !== Boolean(its.isOverlaid)) return false
    if (Boolean(own.isXRefUnloaded) !== Boolean(its.isXRefUnloaded)) return false
    if (!tf) return true
    const { position, sx, sy, rotate } = placementOf(
      combined(tf, (target as DbExternalReference).getTransformMatrix()),
      own.sy,
    )
    return (
      samePoint(position, own.position, tol) &&
      numberEqual(sx, own.sx, tol) &&
      numberEqual(sy, own.sy, tol) &&
      Math.abs(((((rotate - own.rotate + 180) % 360) + 360) % 360) - 180) <= tol
    )
  }

  /** Its transparency is that of everything in it: one draws over a pale plan. */
  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const geometry = super.draw(renderer, options, style)
    const { opacity = 0 } = this.attrs
    if (opacity > 0) geometry.fade = opacity
    return geometry
  }

  /** For previews of many things at once: the same reference without what is too small to be missed. */
  getSimpleBlock(visibleItemWidth: number): this {
    const { referencedDrawing } = this
    const entities = referencedDrawing?.entities() ?? []
    if (!referencedDrawing || entities.length < MANY_ENTITIES) return this
    const least = WIDTHS * visibleItemWidth
    const simple = this._drawing.createTempExtract<DbBaseExtract>({ name: `${referencedDrawing.attrs.name ?? ''}-t` })
    simple.setEntities(
      entities.filter((entity) => {
        const { minX, minY, maxX, maxY } = entity.bbox()
        return maxX - minX > least || maxY - minY > least
      }),
    )
    const copy = this.clone()
    copy._extract = simple
    return copy
  }

  override onUpdate(attrs?: BlockReferenceAttrs, noRender?: boolean): void {
    const { changedEntitiesAttrs: earlier } = this.attrs as ExternalReferenceAttrs
    super.onUpdate(attrs, noRender)
    if ((this.attrs as ExternalReferenceAttrs).changedEntitiesAttrs !== earlier)
      this.manager?.renewLayers(this, earlier)
  }

  override refreshContent(): void {
    super.refreshContent()
    this.clearExtractCaches()
  }
  override clearExtractCaches(): void {
    const { referencedDrawing } = this
    if (referencedDrawing) contentOf(referencedDrawing).changed()
    this.clearCaches()
  }
}

export const isDbExternalReference = (object: unknown): object is DbExternalReference =>
  object instanceof DbExternalReference
