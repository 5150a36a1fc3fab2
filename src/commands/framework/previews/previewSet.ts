/*
 * Turns plain records or existing entities into preview entities, shows them through the drawing
 * and remembers them so that they can be taken away again. Single entities are filed by name and
 * lists by tag, in two maps that clear() empties together. Input passes through recordOf() first,
 * whether an entity is made anew or an existing one gets new attributes. Showing goes through the
 * drawing's addEntity and updateEntity, hiding through its destroy event.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity, type EntityAttrs } from '#database/core/objects/entity.ts'

export type PreviewRecord = EntityAttrs & { typeName: string }

const PREVIEW_LINE_TYPE = 'JIS_02_4.0'
/**
 * The tag under which keep() files its entities, so that clear() takes them away with the tagged
 * lists.
 */
const KEPT = 'kept'

/**
 * Drops `id` and `cid`, so a preview made from an entity doesn't pass for that entity. The
 * defaults stand before the spread: a record with its own `color` keeps it and gets only the
 * preview line type.
 */
function recordOf(inner: PreviewRecord | DbEntity): PreviewRecord {
  const {
    id: _id,
    cid: _cid,
    ...record
  } = inner instanceof DbEntity ? { ...inner.attrs, typeName: inner.typeName } : inner
  return { color: DEFAULT_COLOR.previewColor, lineType: PREVIEW_LINE_TYPE, ...record } as PreviewRecord
}

/** The entities that a jig shows while it runs. They are drawn, but the drawing never holds them. */
export class PreviewSet {
  readonly previewEntities = new Map<string, DbEntity>()
  readonly previewTagEntities = new Map<string, DbEntity[]>()

  constructor(private readonly drawing: DbDrawing) {}

  get isEmpty(): boolean {
    // A tag may stay with an empty list, as after setPreviewEntityTuple(tag, []), so the lists are
    // looked into and not just counted.
    return !this.previewEntities.size && [...this.previewTagEntities.values()].every((list) => !list.length)
  }

  /** Leaves the lists of the drawing alone, which hold none of these. */
  hide(entities: DbEntity[]): void {
    if (entities.length) this.drawing.events.onDestroyEntity.dispatch(entities)
  }

  create(inner: PreviewRecord | DbEntity): DbEntity {
    const { typeName, ...attrs } = recordOf(inner)
    const entity = this.drawing.createPreviewEntity(typeName, attrs)
    this.drawing.addEntity(entity)
    return entity
  }

  /** Shows an entity that somebody else builds up, until the jig is over. */
  keep(entity: DbEntity): void {
    this.drawing.addEntity(entity)
    this.previewTagEntities.set(KEPT, [...(this.previewTagEntities.get(KEPT) ?? []), entity])
  }

  /**
   * The type can't change here, so callers compare `typeName` first.
   */
  private change(entity: DbEntity, inner: PreviewRecord | DbEntity): DbEntity {
    const { typeName: _type, ...attrs } = recordOf(inner)
    entity.replaceAttrs(entity.beforeSetAttrs(attrs))
    this.drawing.updateEntity(entity)
    return entity
  }

  /** One entity under a name; nothing takes it away. */
  setPreviewEntity(name: string, inner?: PreviewRecord | DbEntity | null): DbEntity | undefined {
    const shown = this.previewEntities.get(name)
    // With the same type the shown object itself is changed, so references to it stay good.
    // Without `inner` the types differ, and the entity is removed below.
    if (shown && shown.typeName === inner?.typeName) return this.change(shown, inner)
    if (shown) {
      this.hide([shown])
      this.previewEntities.delete(name)
    }
    if (!inner) return undefined
    const entity = this.create(inner)
    this.previewEntities.set(name, entity)
    return entity
  }

  setPreviewEntities(tag: string, list: readonly (PreviewRecord | DbEntity)[]): DbEntity[] | undefined {
    this.hide(this.previewTagEntities.get(tag) ?? [])
    this.previewTagEntities.delete(tag)
    if (!list.length) return undefined
    const entities = list.map((inner) => this.create(inner))
    this.previewTagEntities.set(tag, entities)
    return entities
  }

  addPreviewEntities(tag: string, list: readonly (PreviewRecord | DbEntity)[]): DbEntity[] {
    const added = list.map((inner) => this.create(inner))
    // Earlier entities under the tag stay; only the new ones are returned.
    if (added.length) this.previewTagEntities.set(tag, [...(this.previewTagEntities.get(tag) ?? []), ...added])
    return added
  }

  /** Keeps one entity for each place of the list and never drops one. */
  setPreviewEntityTuple(tag: string, list: readonly (PreviewRecord | DbEntity)[]): DbEntity[] {
    const shown = [...(this.previewTagEntities.get(tag) ?? [])]
    // A shorter list leaves the rest alone: with three shown and two given, the first two change
    // and the third stays as it was.
    list.forEach((inner, i) => {
      if (shown[i] && shown[i].typeName !== inner.typeName) throw new Error('TypeName not matched.')
      shown[i] = shown[i] ? this.change(shown[i], inner) : this.create(inner)
    })
    this.previewTagEntities.set(tag, shown)
    return shown
  }

  clear(): void {
    // Hiding comes first, because the maps are what tells which entities are shown.
    this.hide([...this.previewEntities.values(), ...[...this.previewTagEntities.values()].flat()])
    this.previewEntities.clear()
    this.previewTagEntities.clear()
  }
}
