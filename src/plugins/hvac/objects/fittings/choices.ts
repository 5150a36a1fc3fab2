import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { LocalStorageKey, type UnitKind, type UnitShape } from '../../names.ts'
import type { FittingUnit } from './geoFourWay.ts'
import { chosenUnit, type ComponentSelect, unitName } from './units.ts'
import { getAirDuctSetting } from '../../settings/ductSetting.ts'

const KEY = LocalStorageKey.componentSelect

export const componentSelect = (): ComponentSelect[] => lastUsed.get<ComponentSelect[]>(KEY, [])

/** Fittings that ducts get from now on have this style. */
export function chooseStyle(kind: UnitKind, { shape, category }: Pick<FittingUnit, 'shape' | 'category'>): void {
  const value = unitName(kind, shape)
  lastUsed.set(KEY, [...componentSelect().filter((one) => one.value !== value), { value, category }])
}

/** The fitting that a duct of this section gets here. */
export const usualUnit = (kind: UnitKind, shape: UnitShape, drawing: DbDrawing): FittingUnit =>
  chosenUnit(componentSelect(), kind, shape, getAirDuctSetting(drawing).unitDefaultParams[kind])
