import { WeakList } from '#common/weakList.ts'
import RBush from 'rbush'
import type { EventManager } from '#common/events.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import { boxesMeet, DbEntity, type ParentStyle } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { definitionOf, isParametric } from '#database/core/objects/parametric.ts'
import type { EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { isArray } from '#database/core/objects/walk.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { bboxToPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { convexHull } from '#geometry/polygon/polygonMath.ts'
import { isSameMatrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { getVariableByFormat } from '../annotation/template.ts'

/** What holds the entities of a block: a definition, a library symbol or a referenced drawing. */
export interface ContentOwner extends DbObject {
  entities(): DbEntity[]
}

/** What is known of the owner's entities; made when somebody asks and kept with the owner. */
export function contentOf(owner: ContentOwner): BlockContent {
  const holder = owner as ContentOwner & { blockContent?: BlockContent }
  if (holder.blockContent) return holder.blockContent
  const content = new BlockContent(owner)
  holder.blockContent = content
  if (owner instanceof DbDrawing) {
    const { onAddEntity, onUpdateEntity, onDestroyEntity } = owner.events
    for (const event of [onAddEntity, onUpdateEntity, onDestroyEntity])
      (event as EventManager<unknown[]>).addEventListener(() => content.changed())
  }
  return content
}

type MaybeEndless = DbEntity & { infinityBboxEntities?(): boolean }

/** Whether something of an entity reaches beyond every box. */
export const isEndless = (entity: DbEntity): boolean =>
  entity.isUnbounded || ((entity as MaybeEndless).infinityBboxEntities?.() ?? false)

/**
 * Single-line texts with a name or a variable are the fields of a definition: each reference shows its own values in their
 * place. Any other text lies among the rest of the block.
 */
export function isField({ typeName, attrs }: DbEntity): boolean {
  if (typeName !== ObjectNameEnum.Annotation) return false
  return Boolean(attrs.name || attrs.isVisible === false || getVariableByFormat(attrs.format))
}

/** Above this the box stands for the outline. */
const MANY_ENTITIES = 10_000
/** Shorter lists are walked faster than a tree. */
const FEW_ENTITIES = 64

interface Derived {
  nested: BlockContent[]
  leadingBack: BlockContent[]
  lettered: DbEntity[]
  layers: ReadonlySet<DbLayer | undefined>
  bbox: Bbox
  border: Point[]
  isUnbounded: boolean
  hasFields: boolean
  hasTexts: boolean
  size: number
  takesStyle: boolean
  tree: RBush<Bbox & { entity: DbEntity }>
}

interface Drawn {
  version: number
  /** Pixels per unit for which curves were divided. */
  scale: number
  settings: string
}

function openedIn(entity: DbEntity): BlockContent[] {
  if (!entity.existBlock()) return []
  // What an array repeats may show blocks.
  if (isArray(entity)) return entity.getEntities().flatMap(openedIn)
  const definition = definitionOf(entity)
  return definition ? [contentOf(definition)] : []
}

/** Whether an entity looks different in a red block than in a blue one. */
function takesStyle(entity: DbEntity): boolean {
  if (entity.fixedSelfStyle()) return false
  const { color, lineType, lineWeight, opacity, layerId } = entity.attrs
  const own = (value: unknown, byLayer: unknown) => value !== undefined && value !== '' && value !== byLayer
  if (color === 'ByBlock' || lineType === 'ByBlock' || lineWeight === -2 || opacity === -2) return true
  const isFixed = own(color, 'ByLayer') && own(lineType, 'ByLayer') && own(lineWeight, -1) && own(opacity, -1)
  return !isFixed && (!layerId || entity.layer?.attrs.name === '0')
}

/**
 * What is known of the entities of a block: measures, outlines, drawn geometry. All of it falls when they change, here
 * and in every definition that contains this one. A definition may contain itself: whoever comes back to one that is
 * already being measured finds it empty. Each object with parameters has one, so lists are made when they are needed.
 */
export class BlockContent {
  /** Grows with every change, so that references know what they have kept is old. */
  version = 0
  private derived: Partial<Derived> = {}
  /** Not held: a pasted preview, too, shows blocks of the drawing. */
  private containers?: WeakList<BlockContent>
  private geometries?: WeakMap<EntityRenderer, Map<string, Drawn>>
  /** Entities as a reference showed them last: the pointer asks for the same ones at every move. */
  private placed?: WeakMap<DbEntity, { tf: MatrixRecord; copy: DbEntity }>
  /** What came of the last comparison: versions of a drawing have thousands of references to one block. */
  private likeness?: { other: BlockContent; versions: string; isAlike: boolean }
  private isEntered = false
  private readonly deriving: (keyof Derived)[] = []
  private isChanging = false
  /** Nobody has looked at the entities since they were refreshed. */
  private isRefreshed = false

  constructor(readonly owner: ContentOwner) {}

  changed(): void {
    if (this.isChanging) return
    this.isChanging = true
    this.version++
    const { nested } = this.derived
    this.derived = {}
    this.placed = undefined
    // What they know of their blocks was part of what is known here.
    if (nested?.length) for (const entity of this.entities()) if (entity.existBlock()) entity.clearCaches()
    if (this.containers) for (const container of this.containers) container.changed()
    this.isChanging = false
  }

  /** After a change of something that the entities look at, such as a style. Many references ask for it at once. */
  refresh(): void {
    if (this.isRefreshed) return
    this.enter(undefined, () => {
      for (const content of this.nested()) content.refresh()
      for (const entity of this.entities()) entity.clearCaches()
    })
    this.changed()
    this.isRefreshed = true
  }

  /** Whether another definition shows the same, by a test of their entities. */
  isLike(other: BlockContent, test: (own: readonly DbEntity[], its: readonly DbEntity[]) => boolean): boolean {
    const versions = `${this.version} ${other.version}`
    if (this.likeness?.other !== other || this.likeness.versions !== versions) {
      const [own, its] = [this.entities(), other.entities()]
      // One that shows itself differs by what else it shows.
      const isAlike = own.length === its.length && this.enter(true, () => test(own, its))
      this.likeness = { other, versions: `${this.version} ${other.version}`, isAlike }
    }
    return this.likeness.isAlike
  }

  /** Whether the test holds for one of the entities that may show letters. */
  someLettered(test: (entity: DbEntity) => boolean): boolean {
    return this.enter(false, () => this.lettered.some(test))
  }
  private get lettered(): DbEntity[] {
    const hasNone = DbEntity.prototype.checkUsingTextStyle
    return this.derive('lettered', [], () => this.entities().filter((e) => e.checkUsingTextStyle !== hasNone))
  }

  /** Runs the work unless it is running already further up. */
  enter<T>(otherwise: T, work: () => T): T {
    if (this.isEntered) return otherwise
    this.isEntered = true
    try {
      return work()
    } finally {
      this.isEntered = false
    }
  }

  private derive<K extends keyof Derived>(key: K, whenInside: Derived[K], compute: () => Derived[K]): Derived[K] {
    this.isRefreshed = false
    const known = this.derived[key]
    if (known !== undefined) return known as Derived[K]
    if (key !== 'nested') this.nested()
    // Apart from `enter`: whoever walks through the entities may ask for their measures meanwhile.
    if (this.deriving.includes(key)) return whenInside
    this.deriving.push(key)
    try {
      const { version } = this
      const value = compute()
      if (version === this.version) this.derived[key] = value
      return value
    } finally {
      this.deriving.pop()
    }
  }

  private entities(): DbEntity[] {
    this.isRefreshed = false
    return this.owner.entities()
  }

  /** The definitions used here, each once. They hear that this one depends on them. */
  nested(): BlockContent[] {
    return this.derive('nested', [], () => {
      const holders = this.entities().filter((entity) => entity.existBlock())
      if (!holders.length) return []
      const found = new Set(holders.flatMap(openedIn))
      for (const content of found) {
        content.containers ??= new WeakList()
        content.containers.add(this)
      }
      return [...found]
    })
  }

  /** Whether the other content is this one or stands inside at any depth. */
  contains(other: BlockContent): boolean {
    const found = new Set<BlockContent>([this])
    for (const content of found) {
      if (content === other) return true
      for (const inner of content.nested()) found.add(inner)
    }
    return false
  }

  /**
   * Two people may put each other's block into theirs at the same time. One of the two, the same in every window, shows
   * the other then; the other doesn't show the one.
   */
  private get leadingBack(): BlockContent[] {
    return this.derive('leadingBack', [], () =>
      this.nested().filter((inner) => inner.owner.selId <= this.owner.selId && inner.contains(this)),
    )
  }

  // ----- measures -----

  bbox(): Bbox {
    return this.derive('bbox', NO_EXTENT, () =>
      mergeBboxArray(
        this.entities()
          .filter((entity) => !isField(entity) && entity.display)
          .map((entity) => entity.bbox()),
      ),
    )
  }

  border(): Point[] {
    if (this.entities().length > MANY_ENTITIES) return bboxToPoints(this.bbox())
    return this.derive('border', [], () =>
      convexHull(
        this.entities().flatMap((entity) => (isField(entity) || entity.isUnbounded ? [] : entity.polygonBorder())),
      ),
    )
  }

  /** Of everything inside, at any depth. */
  get layers(): ReadonlySet<DbLayer | undefined> {
    return this.derive('layers', new Set(), () => {
      const found = new Set<DbLayer | undefined>()
      const note = (layer: DbLayer | undefined) => !found.add(layer)
      for (const entity of this.entities()) entity.someLayer(note)
      return found
    })
  }
  someLayer(test: (layer: DbLayer | undefined) => boolean): boolean {
    for (const layer of this.layers) if (test(layer)) return true
    return false
  }

  get hasFields(): boolean {
    return this.derive('hasFields', false, () => this.entities().some(isField))
  }

  get isUnbounded(): boolean {
    return this.derive('isUnbounded', false, () => this.entities().some(isEndless))
  }

  get hasTexts(): boolean {
    return this.derive(
      'hasTexts',
      false,
      () => this.entities().some((e) => e.isText) || this.nested().some((c) => c.hasTexts),
    )
  }

  /** Leaf entities; what is inside references counts, the references don't. */
  get size(): number {
    return this.derive('size', 0, () => {
      let count = 0
      for (const entity of this.entities() as (DbEntity & { getChildrenSize?(): number })[])
        count += entity.getChildrenSize?.() ?? 1
      return count
    })
  }

  get takesStyle(): boolean {
    return this.derive('takesStyle', false, () => this.entities().some(takesStyle))
  }

  /** The entities whose boxes meet the box, and those without bounds. */
  near(box: Bbox): DbEntity[] {
    const entities = this.entities()
    const meets = (entity: DbEntity) => isEndless(entity) || boxesMeet(entity.bbox(), box)
    if (entities.length <= FEW_ENTITIES) return entities.filter(meets)
    const tree = this.derive('tree', new RBush(), () => {
      const leaves = entities.filter((e) => !isEndless(e)).map((entity) => ({ ...entity.bbox(), entity }))
      return new RBush<Bbox & { entity: DbEntity }>().load(leaves)
    })
    const found = tree.search(box).map((leaf) => leaf.entity)
    return this.isUnbounded ? [...found, ...entities.filter(isEndless)] : found
  }

  placedOnce(entity: DbEntity, tf: MatrixRecord, place: () => DbEntity): DbEntity {
    const known = this.placed?.get(entity)
    if (known && isSameMatrix(known.tf, tf)) return known.copy
    const copy = place()
    this.placed ??= new WeakMap()
    this.placed.set(entity, { tf, copy })
    return copy
  }

  // ----- drawing -----

  /** The geometry of what is displayed under a style. Nothing is kept. */
  draw(renderer: EntityRenderer, options: RenderOptions, style?: ParentStyle): RenderGeometry[] {
    const { leadingBack } = this
    const isShown = (entity: DbEntity) =>
      !isField(entity) && !(leadingBack.length && openedIn(entity).some((inner) => leadingBack.includes(inner)))
    return this.enter([], () =>
      this.entities()
        .filter(isShown)
        .flatMap((entity) =>
          inStyle(entity, style, () => (isDrawn(entity, options) ? [entity.draw(renderer, options)] : [])),
        ),
    )
  }

  /**
   * Draws the content once for every look that it takes, however often it is inserted, and answers the name under which
   * the renderer keeps it.
   */
  drawn(renderer: EntityRenderer, options: RenderOptions, style?: ParentStyle): string {
    const { selId, drawing } = this.owner
    const isOffPaper = options.isPrint === true && style?.layer?.printing === false
    const key = style && (isOffPaper || this.takesStyle) ? `${selId}|${lookOf(style)}|${isOffPaper}` : selId
    this.geometries ??= new WeakMap()
    let known = this.geometries.get(renderer)
    if (!known) this.geometries.set(renderer, (known = new Map()))
    const { lwdisplay, lineWeightScale, ltscale } = drawing.systemVariable
    const settings = [lwdisplay, lineWeightScale, ltscale].join()
    const last = known.get(key)
    const isFresh =
      last?.version === this.version &&
      last.settings === settings &&
      options.scale <= 2 * last.scale &&
      renderer.getExtract(key).length > 0
    if (isFresh || this.isEntered) return key
    known.set(key, { version: this.version, scale: options.scale, settings })
    renderer.setExtract(key, this.draw(renderer, options, key === selId ? undefined : style))
    return key
  }
}

export const NO_EXTENT: Bbox = Object.freeze({ minX: 0, minY: 0, maxX: 0, maxY: 0 })

/** Curves inside a block are divided for the size at which they are seen. */
export function optionsInside(options: RenderOptions, { sx, sy }: { sx: number; sy: number }): RenderOptions {
  return { ...options, scale: options.scale * Math.max(Math.abs(sx), Math.abs(sy)), viewBbox: undefined }
}

function lookOf({ color, lineType, lineTypeScale, lineWeight, opacity, layer }: ParentStyle): string {
  const { attrs } = layer ?? {}
  const onLayer = [attrs?.color, attrs?.lineType, attrs?.lineWeight, layer?.opacity, layer?.frozen ?? false]
  return [color, lineType, lineTypeScale, lineWeight, opacity, ...onLayer].join('|')
}

/** Whether it is seen; paper has nothing of layers that don't print. */
export const isDrawn = (entity: DbEntity, { isPrint }: Pick<RenderOptions, 'isPrint'>): boolean =>
  entity.display && !(isPrint && !isOnPaper(entity))

/** What lies in a block goes by its own layer, and only on "0" by the layer of the block. */
function isOnPaper(entity: DbEntity): boolean {
  if (entity.shownLayer?.printing !== false) return true
  if (!entity.existBlock() || isArray(entity) || isParametric(entity)) return false
  return openedIn(entity).some(({ layers }) => [...layers].some((layer) => layer?.printing && layer.name !== '0'))
}

/** Lets an entity that several references share take the look of one of them for the time of the work. */
export function inStyle<T>(entity: DbEntity, style: ParentStyle | undefined, work: () => T): T {
  const before = entity.parentStyle
  const enter = (next: ParentStyle | undefined) => {
    entity.setParentStyle(next ?? null)
    // Whether something is displayed may depend on the layer of the block.
    entity.setTempDisplay(undefined)
  }
  enter(style)
  try {
    return work()
  } finally {
    enter(before)
  }
}
