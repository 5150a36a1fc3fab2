import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbEntity } from '../objects/entity.ts'
import { DbObject } from '../objects/object.ts'
import { applyRecipe, type ObjectAttrs, type Recipe } from '../objects/record.ts'
import { redraw } from './styleRedraw.ts'

export interface UdoAttrs extends ObjectAttrs {
  sub_type?: string
  properties?: Record<string, any>
}

/** The kind of the styles of roughness symbols. */
export const MSR_STYLE = 'msrStyle'

abstract class SettingsObject extends DbObject<UdoAttrs> {
  override beforeSetAttrs(record: UdoAttrs): UdoAttrs {
    super.beforeSetAttrs(record)
    record.properties ??= {}
    return record
  }

  get properties(): Record<string, any> {
    return this.attrs.properties as Record<string, any>
  }

  updateProperties(recipe: Recipe<Record<string, any>>): void {
    const next = applyRecipe(this.properties, recipe)
    if (next !== this.properties) this.replaceAttrs({ ...this.attrs, properties: next })
  }
}

/** One kind of setting that a drawing carries; each kind is a subclass with its own type name. */
export class DbUDO extends SettingsObject {
  static override readonly typeName: string = ObjectNameEnum.Udo
  static override readonly drawingAttributeName = 'UDOs'

  constructor(attrs: UdoAttrs, subType: string, drawing: DbDrawing)
  constructor(attrs: UdoAttrs, drawing: DbDrawing)
  constructor(attrs: UdoAttrs, second: string | DbDrawing, third?: DbDrawing) {
    const named = typeof second === 'string'
    super(named ? { ...attrs, sub_type: second } : attrs, (named ? third : second) as DbDrawing)
  }

  override onCreate(attrs?: UdoAttrs, _noRender?: boolean): void {
    this.reset(attrs)
    this._drawing.addUDO(this)
    this.redrawRelated()
  }

  override onUpdate(attrs?: UdoAttrs, noRender?: boolean): void {
    super.onUpdate(attrs, noRender)
    this.redrawRelated()
  }

  override onDestroy(noRender?: boolean): void {
    super.onDestroy(noRender)
    this._drawing.removeUDO(this)
    this.redrawRelated()
  }

  /** Also after an undo, and when a colleague has changed the setting. */
  private redrawRelated(): void {
    const related = this.rerenderRelateEntities()
    if (related.length) redraw(this._drawing, related)
  }

  /** The entities to draw anew because this setting changed. */
  rerenderRelateEntities(): DbEntity[] {
    return []
  }
}

/** The same with `subType`; it stands in no table of the drawing. */
export class DbSharedUDO extends SettingsObject {
  static override readonly typeName: string = ObjectNameEnum.SharedUdo

  constructor(attrs: UdoAttrs, subType: string, drawing: DbDrawing) {
    super({ ...attrs, subType }, drawing)
  }
}

/** The drawing's setting of a kind, a stored one before others. */
export function findUDO<T extends DbUDO = DbUDO>(drawing: DbDrawing, type: string): T | undefined {
  const known = drawing.getUdosByType(type) as T[]
  return known.find((setting) => setting.id) ?? known[0]
}

/** A drawing without the setting gets one that no commit knows of yet. */
export function getUDO<T extends DbUDO = DbUDO>(drawing: DbDrawing, type: string, defaults: object = {}): T {
  const found = findUDO<T>(drawing, type)
  if (found) return found
  const typeName = drawing.classes.isRegisteredClass(type) ? type : DbUDO.typeName
  const attrs = { sub_type: type, parent_id: drawing.id, properties: { ...defaults } }
  const made = drawing.createTempEntity<T>(typeName, attrs)
  drawing.addUDO(made)
  return made
}

interface SettingsTransaction {
  newEntityByDbModel(setting: DbUDO): unknown
  updateUDO(setting: DbUDO): void
}

/** Queues a changed setting, also one that the server doesn't know yet. */
export function setUDO(setting: DbUDO, transaction: SettingsTransaction, _type?: string): void {
  if (setting.id) transaction.updateUDO(setting)
  else transaction.newEntityByDbModel(setting)
}
