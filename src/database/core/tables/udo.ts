import { getOrderIndex } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbEntity } from '../objects/entity.ts'
import { DbObject } from '../objects/object.ts'
import { applyRecipe, carryOver, type ObjectAttrs, type Recipe } from '../objects/record.ts'
import { redraw } from './styleRedraw.ts'

export interface UdoAttrs extends ObjectAttrs {
  sub_type?: string
  properties?: Record<string, any>
  /** Of settings of which a drawing has one: the properties before anybody changed any. */
  usual?: Record<string, any>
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

  /** With what others have changed who had made the same setting at the same time. */
  override get properties(): Record<string, any> {
    const all = madeAtOnce(this)
    if (all.length < 2) return super.properties
    const records = all.map(({ attrs }) => attrs)
    const known = this.getCache<{ of: UdoAttrs[]; properties: Record<string, any> }>('together')
    if (known?.of.length === records.length && records.every((one, i) => one === known.of[i])) return known.properties
    const properties = together(records)
    this.setCache('together', { of: records, properties })
    return properties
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

/** Whether the server has the setting, or will have it. */
const isKept = ({ id, originAttrs }: DbUDO): boolean => Boolean(id ?? originAttrs)

/** In the order in which every window has them. */
const inOrder = <T extends DbUDO>(settings: readonly T[]): T[] =>
  settings.toSorted((a, b) => (getOrderIndex(a.selId) || Infinity) - (getOrderIndex(b.selId) || Infinity))

/** Several people may have been the first to change the setting: theirs count as one. */
function madeAtOnce(setting: DbUDO): DbUDO[] {
  const { sub_type, usual } = setting.attrs
  if (!usual || !sub_type || !isKept(setting)) return [setting]
  const known = setting.drawing.getUdosByType(sub_type) as DbUDO[]
  if (known.length < 2) return [setting]
  return inOrder(known.filter((one) => one.attrs.usual && isKept(one)))
}

const together = (records: readonly UdoAttrs[]): Record<string, any> =>
  records
    .slice(1)
    .reduce(
      (all, { properties = {}, usual = {} }) => carryOver(all, usual, properties, false),
      records[0].properties ?? {},
    )

/** The drawing's setting of a kind, a stored one before others. */
export function findUDO<T extends DbUDO = DbUDO>(drawing: DbDrawing, type: string): T | undefined {
  const known = drawing.getUdosByType(type) as T[]
  if (known.length < 2) return known[0]
  return inOrder(known.filter(isKept))[0] ?? known[0]
}

/** A drawing without the setting gets one that no commit knows of yet. */
export function getUDO<T extends DbUDO = DbUDO>(drawing: DbDrawing, type: string, defaults: object = {}): T {
  const found = findUDO<T>(drawing, type)
  if (found) return found
  const typeName = drawing.classes.isRegisteredClass(type) ? type : DbUDO.typeName
  const attrs = { sub_type: type, parent_id: drawing.id, properties: { ...defaults }, usual: { ...defaults } }
  const made = drawing.createTempEntity<T>(typeName, attrs)
  drawing.addUDO(made)
  return made
}

interface SettingsTransaction {
  newEntityByDbModel(setting: DbUDO): unknown
  updateUDO(setting: DbUDO): void
}
/** One that reaches the server. */
interface Step extends SettingsTransaction {
  drawing: DbDrawing
  isStep: boolean
  commit(name: string): Promise<unknown>
}
const isCommitted = (transaction: SettingsTransaction): transaction is Step => 'isStep' in transaction

/**
 * Queues a changed setting, also one that the server doesn't know yet. That is made with its usual values before the
 * step: whoever takes his first change back leaves what others have changed since.
 */
export function setUDO(setting: DbUDO, transaction: SettingsTransaction, _type?: string): void {
  const { attrs, drawing } = setting
  if (isKept(setting)) {
    const all = madeAtOnce(setting)
    if (all.length > 1) changeAll(all, setting)
    for (const one of all) if (one === setting || one.isChanged) transaction.updateUDO(one)
  } else if (attrs.usual && isCommitted(transaction) && !drawing.editingBlockRef) {
    const making = new (transaction.constructor as new (drawing: DbDrawing) => Step)(drawing)
    making.isStep = false
    setting.replaceAttrs({ ...attrs, properties: attrs.usual })
    making.newEntityByDbModel(setting)
    void making.commit('newSetting')
    setting.replaceAttrs({ ...setting.attrs, properties: attrs.properties })
    transaction.updateUDO(setting)
  } else transaction.newEntityByDbModel(setting)
}

/** What has become of one of them becomes of each, so that none holds on to what was there before. */
function changeAll(all: readonly DbUDO[], { attrs: { properties: wanted = {} } }: DbUDO): void {
  const before = together(all.map(({ attrs, originAttrs = attrs }) => originAttrs))
  for (const one of all) {
    const { originAttrs = one.attrs } = one
    const properties = carryOver(originAttrs.properties ?? {}, before, wanted, false)
    if (properties !== originAttrs.properties) one.replaceAttrs({ ...one.attrs, properties })
  }
}
