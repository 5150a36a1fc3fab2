import { type ById, forAccounts } from './endpoints.ts'

const STANDARDS = 'api/project-management/v1/layer-standard'

/** Whose a layer standard is. */
export const PermissionType = { PRIVATE: 'PRIVATE', COMPANY: 'COMPANY', SYSTEM: 'SYSTEM' } as const
export type PermissionType = keyof typeof PermissionType

/** What a layer is called and how it looks that serves a purpose. */
export interface LayerStandardItem {
  /** By which the tools of a discipline ask for the layer. */
  funcName: string
  name: string
  color: string
  lineType: string
  lineweight: number
  desc: string
}

export interface LayerStandard {
  id: string
  name: string
  type: PermissionType
  /** The discipline, by its number. */
  module: number
  items: LayerStandardItem[]
  /** Account, for a private one. */
  owner?: string
}

export const standardEndpoints = {
  /** Those that the account may use. */
  layerStandards: forAccounts<{ query: { module?: number }; answer: LayerStandard[] }>('GET', STANDARDS),
  layerStandard: forAccounts<ById & { answer: LayerStandard }>('GET', `${STANDARDS}/:id`),
  /** A copy of the standard `source` under a name of its own. */
  copyLayerStandard: forAccounts<{
    body: { source: string; name: string; type?: PermissionType }
    answer: LayerStandard
  }>('POST', STANDARDS),
  updateLayerStandard: forAccounts<ById & { body: { items: LayerStandardItem[] }; answer: LayerStandard }>(
    'PUT',
    `${STANDARDS}/:id`,
  ),
}
