import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { WRITE_TEXT } from '../../macro/vocabulary.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import type { BaseJig } from '../../framework/stages/baseJig.ts'
import { paperRatio } from '../paperRatio.ts'

/** What the commands have in common that open the in-place editor. */

/** Without a colour of its own a preview would have that of previews, but here it shows what will be. */
export const OWN_LOOK = { color: DEFAULT_COLOR.byLayer, lineType: DEFAULT_COLOR.byLayer }

/** Pointer and keys belong to the editor from now on; only Esc still means the command. */
export function cleanupStatus(jig: BaseJig): void {
  jig.startPos = undefined
  jig.resetStageStatus()
  jig.setUserInputControls({
    DrawAcquireInputLine: false,
    HideDynamicInputInfo: true,
    ReserveMessageOnly: true,
    FocusUpdateTextDialog: true,
  })
  jig.setIsUseSnapControls(false)
  jig.inputViewController.clearAcquireInput()
  jig.setMessage(jig.text('cmd.text.write'))
  jig.inputViewController.hideDynamicInput()
  jig.drawing.selectSet.reset()
}

const HEIGHT_KEY = 'TextHeight'
/** On paper, in millimetres. */
const HEIGHT = 3.5

/** The height of new texts: that of the style, or the last one, which goes with the scale of the drawing. */
export function defaultTextHeight(drawing: DbDrawing): number {
  return drawing.currentTextStyle?.attrs.textSize || lastUsed.get(HEIGHT_KEY, HEIGHT) * paperRatio(drawing)
}
export function keepTextHeight(drawing: DbDrawing, height: number | undefined): void {
  if (height) lastUsed.set(HEIGHT_KEY, height / paperRatio(drawing))
}

/** What the user has written, for a macro that writes it again elsewhere. */
export const recordText = (jig: BaseJig, { delta, fontSize }: ObjectAttrs): void =>
  jig.record('func', JSON.stringify({ name: WRITE_TEXT, attrs: { delta, fontSize } }))
