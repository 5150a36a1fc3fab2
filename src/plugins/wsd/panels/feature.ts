/*
 * Registers the panel UPDATE_POOL, whose module is imported on demand.
 */
import { feature } from '#common/feature.ts'

export default feature({ panels: { UPDATE_POOL: () => import('./PoolPanel.tsx') } })
