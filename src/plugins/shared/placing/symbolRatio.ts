import { paperRatio } from '#commands/draw/paperRatio.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'

interface Drawn {
  drawing: DbDrawing
  editor: { systemSetting: { globalScale: number } }
}

/** How much larger than on paper symbols and letters are drawn. On a sheet they have their own size, in a viewport it has its scale. */
export const symbolRatio = ({ drawing, editor }: Drawn): number =>
  drawing.activeLayout ? paperRatio(drawing) : editor.systemSetting.globalScale
