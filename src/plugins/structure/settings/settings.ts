/*
 * Keeps the structure settings of a drawing as one DbUDO record per kind, each with a typed view
 * of its properties. A getter returns the stored record or one built from the defaults, and a
 * setter queues it in a transaction. Layer and text style settings come back just as stored, while
 * the grouped ones for wall columns and columns fill gaps from the usual values at each read.
 * Edits pass through withChanges, which compares them with what was shown.
 */
import { structureStandard } from '#common/layerStandards/structure.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import { carryOver } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { DbUDO, getUDO, setUDO } from '#database/core/tables/udo.ts'
import { StructureType, StructureObjectNameEnum } from '../names.ts'
import {
  type CalcBookLayers,
  type ColumnLayers,
  type ColumnSetting,
  defaultColumnLayerValue,
  defaultLayerSettingValue,
  defaultStructureStandard,
  defaultWallColumnValue,
  defineColumnSetting,
  defineWallPillarSetting,
  type LayerItem,
  STRUCTURE_TEXT_STYLES,
  type StructureStandard,
  type TextStyleItem,
  type WallColumnLayers,
  type WallPillarSetting,
} from './defaults.ts'

/** The standard that the drawing's structure follows. */
export class DbStructureLayerStandard extends DbUDO {
  static override readonly typeName: string = StructureType.STRUCTURE_LAYER_STANDARD
  /**
   * The cast only narrows the type. Nothing is checked or filled in at run time, so a field
   * missing from the record is missing here too.
   */
  override get properties(): StructureStandard {
    return super.properties as StructureStandard
  }
}

export class DbStructureTextStyle extends DbUDO {
  static override readonly typeName: string = StructureType.STRUCTURE_TEXT_STYLE
  /**
   * Marks the id in each item as a reference to a text style of the drawing.
   */
  static override readonly refs: readonly RefPath[] = [
    { path: 'properties.items[].textStyleId', type: RefIdType.TextStyle },
  ]
  override get properties(): { items: TextStyleItem[] } {
    return super.properties as { items: TextStyleItem[] }
  }
}

export class DbCalcBookLayerSetting extends DbUDO {
  static override readonly typeName: string = StructureObjectNameEnum.CALCULATION_BO0K_SETTING
  override get properties(): CalcBookLayers {
    return super.properties as CalcBookLayers
  }
}

/**
 * A layer missing from the stored record isn't taken from defaultWallColumnValue, unlike the
 * values of the grouped settings below.
 */
export class DbWallColLayerSetting extends DbUDO {
  static override readonly typeName: string = StructureObjectNameEnum.WALL_COLUMN_SETTING
  override get properties(): WallColumnLayers {
    return super.properties as WallColumnLayers
  }
}

export class DbColumnLayerSetting extends DbUDO {
  static override readonly typeName: string = StructureObjectNameEnum.PILLAR_LAYER_SETTING
  override get properties(): ColumnLayers {
    return super.properties as ColumnLayers
  }
}

/** A setting in groups. What a stored one lacks is as usual. */
abstract class GroupedSetting<T extends object> extends DbUDO {
  /**
   * Its keys decide which groups `whole` fills.
   */
  protected abstract get usual(): Readonly<T>
  /**
   * Stored values win over the usual ones, one level deep. A stored column HTSZ of { textHeight:
   * 300 } gives 300 together with the usual coluTableWidth of 3000. Nested objects are replaced as
   * a whole: a stored GBCS.diff that names only barB hides the usual entry for barH. A nested
   * object that isn't stored is the shared default itself, so don't change it in place.
   */
  protected group<K extends keyof T>(key: K): T[K] {
    return { ...this.usual[key], ...this.properties[key as string] }
  }
  /**
   * The stored properties are spread first, so keys outside the usual groups survive and the
   * filled groups replace the partial ones.
   */
  get whole(): T {
    const groups = Object.keys(this.usual).map((key) => [key, this.group(key as keyof T)])
    return { ...this.properties, ...Object.fromEntries(groups) } as T
  }
}

export class DbWallPillarSetting extends GroupedSetting<WallPillarSetting> {
  static override readonly typeName: string = StructureObjectNameEnum.WALL_PILLAR_SETTING
  protected get usual() {
    return defineWallPillarSetting
  }
  /**
   * Every read merges into a new object, so assigning to a field of the result doesn't change the
   * setting.
   */
  get HTSZ() {
    return this.group('HTSZ')
  }
  get XJCS() {
    return this.group('XJCS')
  }
  get JSSZ() {
    return this.group('JSSZ')
  }
}

export class DbColumnSetting extends GroupedSetting<ColumnSetting> {
  static override readonly typeName: string = StructureObjectNameEnum.COLUMN_SETTING
  protected get usual() {
    return defineColumnSetting
  }
  get HTSZ() {
    return this.group('HTSZ')
  }
  get XJCS() {
    return this.group('XJCS')
  }
  get GBCS() {
    return this.group('GBCS')
  }
}

/** A setting in groups with all its values. */
export const filled = (setting: DbUDO): DbUDO['properties'] =>
  setting instanceof GroupedSetting ? setting.whole : setting.properties

/** Of what somebody was shown and has edited only the changes are stored. */
export const withChanges = (
  setting: DbUDO,
  shown: DbUDO['properties'],
  edited: DbUDO['properties'],
): DbUDO['properties'] => carryOver(filled(setting), shown, edited, false)

/** The drawing's setting, or one with the usual values, which the first setter stores. */
const getter =
  <T extends DbUDO>({ typeName }: { readonly typeName: string }, defaults: object) =>
  (drawing: DbDrawing): T =>
    getUDO<T>(drawing, typeName, structuredClone(defaults))

/**
 * The defaults are cloned at each call, so editing a setting that isn't stored yet leaves the
 * shared constants as they are.
 */
export const getStructureLayerStandard = getter<DbStructureLayerStandard>(
  DbStructureLayerStandard,
  defaultStructureStandard,
)
/**
 * The default items have no textStyleId, so at first they are tied to no text style of the
 * drawing.
 */
export const getStructureTextStyle = getter<DbStructureTextStyle>(DbStructureTextStyle, {
  items: STRUCTURE_TEXT_STYLES,
})
export const getCalcBookLayerSetting = getter<DbCalcBookLayerSetting>(DbCalcBookLayerSetting, defaultLayerSettingValue)
export const getWallColLayerSetting = getter<DbWallColLayerSetting>(DbWallColLayerSetting, defaultWallColumnValue)
export const getColumnLayerSetting = getter<DbColumnLayerSetting>(DbColumnLayerSetting, defaultColumnLayerValue)
/**
 * The usual values serve twice here: as the whole setting when the drawing has none, and group by
 * group when a stored one has gaps.
 */
export const getWallPillarSetting = getter<DbWallPillarSetting>(DbWallPillarSetting, defineWallPillarSetting)
export const getColumnSetting = getter<DbColumnSetting>(DbColumnSetting, defineColumnSetting)

/**
 * Derived from setUDO, so the setters accept exactly what it accepts.
 */
type SettingsTransaction = Parameters<typeof setUDO>[1]
export const setCalcuBookLayerSetting = (setting: DbCalcBookLayerSetting, transaction: SettingsTransaction): void =>
  setUDO(setting, transaction)
export const setWallColLayerSetting = (setting: DbWallColLayerSetting, transaction: SettingsTransaction): void =>
  setUDO(setting, transaction)

/** Names of layers as a list; those of no layer are left out. */
export const layerNames = (item: Pick<LayerItem, 'value'> | string | undefined): string[] =>
  (typeof item === 'string' ? item : (item?.value ?? '')).split(',').flatMap((name) => name.trim() || [])

/** The built-in standard, for what the drawing's own doesn't name. */
export const STRUTURE_LAYER_STANDARD = structureStandard.items
