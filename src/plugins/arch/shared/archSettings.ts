import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { getUDO, setUDO } from '#database/core/tables/udo.ts'
import { type DbCustomBlockEntity, isDbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { DbSharedSetting } from '../../shared/settings/sharedSetting.ts'
import { Arch_UDO_TYPE } from './names.ts'

/** Where the texts of chains along an axis go when they don't fit. Stored. */
export const DimensionMarkingType = {
  SELF_ADJUSTING_OFF: 'SELF_ADJUSTING_OFF',
  UP_ADJUST: 'UP_ADJUST',
  DOWN_ADJUST: 'DOWN_ADJUST',
} as const
export type DimensionMarkingType = keyof typeof DimensionMarkingType

/** Whether a mark goes on showing what it measures when it is moved. */
export const DimensionType = { DYNAMIC_DIMENSION: 'DYNAMIC_DIMENSION', STATIC_DIMENSION: 'STATIC_DIMENSION' } as const
export type DimensionType = keyof typeof DimensionType

export interface ArchSettingProps {
  pointWiseDimensionMarkingType?: DimensionMarkingType
  /** Walls and pillars are filled by their material. */
  wallColumnFilling?: boolean
  /** Walls show their axis as well. */
  displayWallLine?: boolean
}
export const defaultArchSettingValue: Readonly<ArchSettingProps> = { pointWiseDimensionMarkingType: 'UP_ADJUST' }

export class DbArchSetting extends DbSharedSetting {
  static override readonly typeName: string = Arch_UDO_TYPE.ARCH_AETTING
  /** Of this window alone. */
  declare dimensionType?: DimensionType

  override get properties(): ArchSettingProps {
    return super.properties
  }
  protected override takeOver({ dimensionType }: this): void {
    this.dimensionType ??= dimensionType
  }
}

/** What the drawing's walls, pillars and dimensions go by. */
export const getArchSetting = (drawing: DbDrawing): DbArchSetting =>
  getUDO(drawing, Arch_UDO_TYPE.ARCH_AETTING, defaultArchSettingValue)

export const getHandleDimensionType = (drawing: DbDrawing): DimensionType =>
  getArchSetting(drawing).dimensionType ?? DimensionType.DYNAMIC_DIMENSION
export function setHandleDimensionType(drawing: DbDrawing, type: DimensionType): void {
  getArchSetting(drawing).dimensionType = type
}

export interface ArchTextStyleProps {
  /** Name and identifier of the text style to which it belongs. */
  textStyle: string
  textStyleId: string
  /** Of letters, figures and signs, relative to Chinese characters. */
  westernWidthFactor: number
  westernHeightFactor: number
}

/** How texts of architecture draw western letters in a text style. */
export class DbArchTextStyle extends DbSharedSetting {
  static override readonly typeName: string = Arch_UDO_TYPE.ARCH_TEXT_STYLE
  static override readonly refs: readonly RefPath[] = [{ path: 'properties.textStyleId', type: RefIdType.TextStyle }]

  override get properties(): ArchTextStyleProps {
    return super.properties as ArchTextStyleProps
  }
  protected override standsFor(other: this): boolean {
    return this._drawing.getObject(other.properties.textStyleId)?.selId === this.properties.textStyleId
  }
}

const NARROW = { westernWidthFactor: 0.6, westernHeightFactor: 0.85 }
const EVEN = { westernWidthFactor: 1, westernHeightFactor: 1 }
/** Chinese drafting fonts are taller than the western ones beside them. */
const factorsOf = (styleName: string) => (styleName.startsWith('_VCH_') ? NARROW : EVEN)

/** One for each text style of the drawing, and those of deleted ones. */
export function getArchTextStyles(drawing: DbDrawing): DbArchTextStyle[] {
  const known = drawing.getUdosByType(Arch_UDO_TYPE.ARCH_TEXT_STYLE) as DbArchTextStyle[]
  const owners = new Map(known.map((setting) => [drawing.getObject(setting.properties.textStyleId), setting]))
  const made = drawing.textStyles.flatMap((style) => {
    const own = owners.get(style)
    if (own) {
      // The text style was stored meanwhile.
      if (own.properties.textStyleId !== style.selId && !own.id)
        own.updateProperties((draft) => void (draft.textStyleId = style.selId))
      return []
    }
    const { name } = style.attrs
    const setting = drawing.createTempEntity<DbArchTextStyle>(Arch_UDO_TYPE.ARCH_TEXT_STYLE, {
      sub_type: Arch_UDO_TYPE.ARCH_TEXT_STYLE,
      parent_id: drawing.id,
      properties: { textStyle: name, textStyleId: style.selId, ...factorsOf(name) },
    })
    drawing.addUDO(setting)
    return [setting]
  })
  return [...known, ...made]
}

type WesternFactors = Pick<ArchTextStyleProps, 'westernWidthFactor' | 'westernHeightFactor'>

/** The factors of a text style; those of the standard one when it isn't there. */
export function westernFactors(drawing: DbDrawing, textStyleId?: string): WesternFactors {
  // A drawing gets the style of its first mark when that is placed; until then only the preview has it.
  const previewed = textStyleId ? drawing.tempTextStyleMap.get(textStyleId) : undefined
  const style = previewed ?? drawing.getTextStyleById(textStyleId) ?? drawing.getStandardTextStyle()
  if (!style) return EVEN
  const found = getArchTextStyles(drawing).filter(({ properties }) => properties.textStyleId === style.selId)
  // A style that comes with this very step stands in no table yet.
  return (found.find(({ id }) => id) ?? found[0])?.properties ?? factorsOf(style.attrs.name)
}

type SettingsTransaction = Parameters<typeof setUDO>[1]
/** Stores a changed setting, also one that was made in this window. */
export const setArchSetting = (setting: DbArchSetting, transaction: SettingsTransaction): void =>
  setUDO(setting, transaction)

interface EntityTransaction extends SettingsTransaction {
  readonly drawing: DbDrawing
  updateEntity(entity: DbEntity): void
}
/** Its texts follow in the same step, also those that belong to others or are part of their content. */
export function setArchTextStyle(setting: DbArchTextStyle, transaction: EntityTransaction): void {
  setUDO(setting, transaction)
  const { textStyleId } = setting.properties
  const { drawing } = transaction
  for (const entity of [drawing, ...drawing.layouts].flatMap((space) => space.entities())) {
    const users = [entity, ...entity.childEntities()].filter(
      (one): one is DbCustomBlockEntity => isDbCustomBlockEntity(one) && one.checkUsingTextStyle(textStyleId),
    )
    for (const user of users) user.needUpdateAnonymous = true
    if (users.length) transaction.updateEntity(entity)
  }
}
