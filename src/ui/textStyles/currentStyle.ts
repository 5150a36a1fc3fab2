import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbTextStyle } from '#database/entities/text/textStyle.ts'
import { createDefaultTextStyle, setCurrentTextStyle } from '#database/styles/textStyles.ts'
import { ownStyles } from '#database/styles/tables.ts'

/** A drawing without text styles gets one, and one without a current style the one that is most like a standard. */
export async function setCurrentIfAbsent(drawing: DbDrawing, view: Pick<ViewHost, 'rerender'>): Promise<void> {
  const styles = ownStyles<DbTextStyle>(drawing, drawing.textStyles)
  if (styles.some(({ attrs }) => attrs.current)) return
  if (!styles.length) {
    await createDefaultTextStyle(drawing, view)
    return
  }
  const isNamedStandard = ({ attrs }: DbTextStyle) => attrs.name.toLowerCase() === 'standard'
  const next = styles.find(({ attrs }) => attrs.standard) ?? styles.find(isNamedStandard) ?? styles[0]
  await setCurrentTextStyle(drawing, view, next)
}
