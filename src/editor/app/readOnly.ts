import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraEditor2d } from '../editor/velmoraEditor2d.ts'
import type { VelmoraApp } from './velmoraApp.ts'

/** Refuses the commands that change drawings. Returns what allows them again, except those that others refuse. */
export function refuseChanges({ registries }: Pick<VelmoraApp, 'registries'>, editor: VelmoraEditor2d): () => void {
  const { disableCmd, authorizationSetting } = editor
  const refused = [...registries.commands].filter(({ name, read }) => !read && !disableCmd.has(name))
  for (const { name } of refused) disableCmd.add(name)
  authorizationSetting.configChanged?.dispatch()
  return () => {
    for (const { name } of refused) disableCmd.delete(name)
    authorizationSetting.configChanged?.dispatch()
  }
}

/** Shows an open drawing as if it had been opened for reading. Returns what ends that. */
export function openForReading(app: Pick<VelmoraApp, 'registries'>, editor: VelmoraEditor2d): () => void {
  const { drawing } = editor
  const { mode, lock } = drawing
  Object.assign(drawing, { mode: DrawingMode.read, lock: true })
  const allow = refuseChanges(app, editor)
  return () => {
    Object.assign(drawing, { mode, lock })
    allow()
  }
}
