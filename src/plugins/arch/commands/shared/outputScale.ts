import type { EditorHost } from '#commands/framework/host.ts'
import { isOnSheet } from '#commands/draw/paperRatio.ts'

/** How large a millimetre on paper is where the user draws now. */
export const outputScale = ({ drawing, systemSetting }: Pick<EditorHost, 'drawing' | 'systemSetting'>): number =>
  isOnSheet(drawing) ? 1 : systemSetting.globalScale
