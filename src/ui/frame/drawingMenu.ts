import { type BarItem, getBooleanResult } from '#common/program/bars.ts'
import type { AppSetting } from '#editor/app/velmoraApp.ts'

/** Whether the menu of the drawing offers a tool of the features, in a project that is set up for some disciplines. */
export function isOffered(
  { visible, part, notIn }: BarItem,
  parts: AppSetting['appUIVisibleConfig'],
  modules: readonly string[] = [],
): boolean {
  const shown = { ...parts, ...parts.drawingHelper?.helperItemConfig }
  return (
    getBooleanResult(visible) !== false &&
    [part ?? []].flat().every((name) => shown[name] !== false) &&
    !(notIn && modules.includes(notIn))
  )
}
