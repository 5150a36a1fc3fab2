import { mechanicalStandard } from '#common/layerStandards/mechanical.ts'
import { moduleKey } from '#common/program/moduleKey.ts'
import { $intl, formatMessage } from '#common/program/messages.ts'
import { type LayerStandard, type LayerStandardItem, PermissionType } from '#common/protocol/standards.ts'
import { DbUser } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { FindLayerByFunction } from '#database/core/drawing/drawingTypes.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import type { DbDimensionStyle, DimensionStyleAttrs } from '#database/entities/dimension/dimensionStyle.ts'
import { upsertLayerByAttrs } from './layers.ts'

/** The layer that the drawing's standard gives to a function, else that of the mechanical one. */
export const findMecLayerIdByFunction: FindLayerByFunction = (key, drawing, transaction) => {
  const serves = ({ funcName }: LayerStandardItem) => funcName === key
  const item = drawing.layerStandards.current?.items.find(serves) ?? mechanicalStandard.items.find(serves)
  return item && upsertLayerByAttrs(transaction, item)
}

/** How tools find what they draw with. */
export interface Dispatcher {
  findLayerIdByFunction: FindLayerByFunction
  /** The record of a new layer for a purpose. */
  getLayerAttrsByType?(functionKey: string, drawing: DbDrawing): LayerAttrs
  /** The style of radii and diameters. With a transaction the text style that it needs comes in the same step. */
  getDimensionStyleConfigs?(
    functionKey: string,
    ratio: number,
    drawing: DbDrawing,
    module: string,
    transaction?: BatchRequestTransaction,
  ): Partial<DimensionStyleAttrs> & { name: string }
  /** The style of chains of dimensions. */
  queueDimensionStyle?(transaction: BatchRequestTransaction): DbDimensionStyle
}

/** The layer standards on the server, and the one that each open drawing follows. */
export const layerStandardManager = {
  /** The server answers for the signed-in account, whoever is named. */
  getLayerStandardList: (_account: string, module: number): Promise<LayerStandard[]> =>
    ApiService.instance.getLayerStandardList(module),
  getLayerStandardById: (id: string): Promise<LayerStandard> => ApiService.instance.getLayerStandardById(id),
  updateLayerStandard: (id: string, items: LayerStandardItem[]): Promise<LayerStandard> =>
    ApiService.instance.updateLayerStandard(id, items),
  /** A standard of one's own that begins as a copy of another. */
  cloneLayerStandard: (id: string, name: string, type: PermissionType = PermissionType.PRIVATE) =>
    ApiService.instance.cloneLayerStandard(id, name, type),

  getDrawingLayerStandard: (drawing: DbDrawing): LayerStandard | undefined => drawing.layerStandards.current,
  /** With a transaction it is stored with the drawing, else it holds until the drawing is closed. */
  setCurrentLayerStandard(
    drawing: DbDrawing,
    standard: LayerStandard,
    transaction?: { updateEntity(drawing: DbDrawing): void },
  ): void {
    drawing.layerStandards.current = standard
    if (!transaction || drawing.attrs.standardLayer?.id === standard.id) return
    drawing.updateAttrs((draft) => {
      draft.standardLayer = { id: standard.id }
    })
    transaction.updateEntity(drawing)
  },

  /** A discipline says how its tools find their layers, those that it borrows among them. Without one it is said of all. */
  setDispatcher(drawing: DbDrawing, dispatcher: Dispatcher, discipline?: string): void {
    const { layerStandards } = drawing
    if (!discipline) layerStandards.findLayerIdByFunction = dispatcher.findLayerIdByFunction
    else (layerStandards.disciplines ??= new Map()).set(discipline, dispatcher)
  },
  dispatcherOf: (drawing: DbDrawing, discipline = ''): Dispatcher | undefined =>
    drawing.layerStandards.disciplines?.get(discipline),
  findLayerIdByFunction: ((key, drawing, transaction, origin) =>
    (drawing.layerStandards.findLayerIdByFunction ?? findMecLayerIdByFunction)(
      key,
      drawing,
      transaction,
      origin,
    )) as FindLayerByFunction,
}

/** The standards that the user may choose from: of a discipline, else of that of the present standard. */
export const getLayerStandards = (drawing: DbDrawing, moduleId?: number): Promise<LayerStandard[]> =>
  layerStandardManager.getLayerStandardList(
    DbUser.instance.account,
    moduleId ?? drawing.layerStandards.current?.module ?? moduleKey.MECHANICAL,
  )

/** The program's own standards are called in the user's language. */
export const standardName = ({ name = '', type, module }: LayerStandard): string =>
  (type === PermissionType.SYSTEM && $intl.messages[`layerStandard.${module}`]) || name

export interface StandardGroup {
  label: string
  type: PermissionType
  layers: { id: string; label: string }[]
}

const groupLabels = [
  [PermissionType.PRIVATE, 'dialog.layerManage.private'],
  [PermissionType.COMPANY, 'dialog.layerManage.company'],
  [PermissionType.SYSTEM, 'dialog.layerManage.system'],
] as const

/** For pickers; the current standard says that it is. */
export function groupByType(
  layerStandards: readonly LayerStandard[],
  currentFlag = true,
  current?: LayerStandard,
): StandardGroup[] {
  const labelOf = (standard: LayerStandard) => {
    const name = standardName(standard)
    const isCurrent = currentFlag && standard.id === current?.id
    return isCurrent ? `${formatMessage('dialog.layerManage.currentStandardFlag')} - ${name}` : name
  }
  return groupLabels.map(([type, label]) => ({
    label: formatMessage(label),
    type,
    layers: layerStandards.filter((one) => one.type === type).map((one) => ({ id: one.id, label: labelOf(one) })),
  }))
}

/** Gives the drawing's layers the look that the standard has for their names. The caller commits those that changed. */
export function updateLayerByLayerStandard(drawing: DbDrawing, standard = drawing.layerStandards.current): DbLayer[] {
  return drawing.layers.filter((layer) => {
    const item = standard?.items.find(({ name }) => name === layer.name)
    if (!item || (item.color === layer.attrs.color && item.lineType === layer.attrs.lineType)) return false
    const { color, lineType, desc } = item
    layer.updateAttrs((draft) => {
      Object.assign(draft, { color, lineType, desc })
    })
    return true
  })
}

const defaultStandard = (module: moduleKey): string => (module === moduleKey.MECHANICAL ? '2000002' : String(module))

/** Projects name their disciplines by number, older ones by a word. */
const moduleNames: Readonly<Record<string, moduleKey>> = {
  architecture: moduleKey.ARCH,
  mechanical: moduleKey.MECHANICAL,
  electrical: moduleKey.ELECTRIC,
  hvac: moduleKey.HVAC,
  wsd: moduleKey.WSD,
  structure: moduleKey.STRUCTURE,
}
const firstModule = (drawing: DbDrawing): moduleKey | undefined => {
  const [first] = drawing.project.modules
  return moduleNames[first] ?? (moduleKey[Number(first)] ? Number(first) : undefined)
}

/** Finds the standard that the drawing follows: its own, else that of the project's first discipline. */
export async function initLayerStandard({ drawing }: { drawing: DbDrawing }): Promise<void> {
  const { layerStandards } = drawing
  const own = drawing.attrs.standardLayer?.id
  if (own)
    try {
      const standard = await layerStandardManager.getLayerStandardById(own)
      if (standard) layerStandards.current = { ...standard, id: own }
    } catch (error) {
      console.warn('The layer standard of the drawing could not be read', error)
    }
  const module = firstModule(drawing)
  if (layerStandards.current || !module) return
  const id = defaultStandard(module)
  const standard = await layerStandardManager.getLayerStandardById(id)
  // Somebody may have chosen one meanwhile.
  layerStandards.current ??= standard && { ...standard, id }
}
