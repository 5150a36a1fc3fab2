import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbUDO, getUDO } from '#database/core/tables/udo.ts'
import { Arch_UDO_TYPE } from './names.ts'

/** How doors and windows are numbered: prefixes by the label of their type, for each kind of opening. */

export const ArchNumberSetting = {
  DOOR: 'door',
  WINDOW: 'window',
  UNIT_DOORWINDOW: 'unitDoorWindow',
  HOLE: 'hole',
} as const
export type NumberingKind = (typeof ArchNumberSetting)[keyof typeof ArchNumberSetting]

export interface NumberPrefix {
  name: string
  value: string
}

export type NumberSettingProps = Record<NumberingKind, NumberPrefix[]> & {
  addLinkSymbol: boolean
  /** From width and height, or one after the other. */
  numberRule: 'SIZE' | 'ORDER'
}

const prefixes = (record: Record<string, string>): NumberPrefix[] =>
  Object.entries(record).map(([name, value]) => ({ name, value }))

export const defaultNumberSetting: Readonly<NumberSettingProps> = {
  door: prefixes({ 普通门: 'M', 防火门: 'FM', 卷帘门: 'JM', 防火卷帘: 'FJ', 密闭门: 'MM', 人防门: 'RM', 电梯门: 'DM' }),
  window: prefixes({ 普通窗: 'C', 高窗: 'GC', 凸窗: 'TC', 防火窗: 'FC', 百叶窗: 'BC' }),
  unitDoorWindow: prefixes({ 门连窗: 'MC', 子母门: 'ZM', 组合门窗: 'ZC' }),
  hole: prefixes({ 普通洞口: 'D', 门洞: 'MD', 窗洞: 'CD' }),
  addLinkSymbol: false,
  numberRule: 'SIZE',
}

export class DbNumberSetting extends DbUDO {
  static override readonly typeName: string = Arch_UDO_TYPE.NUMBER_SETTING

  get doorNumberSetting(): NumberPrefix[] {
    return this.properties[ArchNumberSetting.DOOR]
  }
  get windowNumberSetting(): NumberPrefix[] {
    return this.properties[ArchNumberSetting.WINDOW]
  }
  get unitDoorwindowNumberSetting(): NumberPrefix[] {
    return this.properties[ArchNumberSetting.UNIT_DOORWINDOW]
  }
  get holeNumberSetting(): NumberPrefix[] {
    return this.properties[ArchNumberSetting.HOLE]
  }
}

/** The drawing's, or one with the defaults, which `setUDO` stores once somebody changes it. */
export const getNumberSetting = (drawing: DbDrawing): DbNumberSetting =>
  getUDO(drawing, Arch_UDO_TYPE.NUMBER_SETTING, structuredClone(defaultNumberSetting))

export interface NumberSettingParams {
  prefixStr: string
  numberOrder: 'SIZE' | 'ORDER'
}

/** What an opening of this type begins its number with. */
export function getNumberSettingPrefix(drawing: DbDrawing, kind: NumberingKind, type: string): NumberSettingParams {
  const setting = { ...defaultNumberSetting, ...getNumberSetting(drawing).properties }
  const prefix = setting[kind]?.find(({ name }) => name === type)?.value ?? ''
  return { prefixStr: setting.addLinkSymbol ? `${prefix}-` : prefix, numberOrder: setting.numberRule }
}
