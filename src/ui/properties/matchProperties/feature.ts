/*
 * Joins the format painter to its settings dialog. When the command ends with a wish for settings,
 * the dialog opens with the source object and the options so far; once it has closed after a
 * confirmation, the command is started again with the result.
 */
import { feature } from '#common/feature.ts'
import { CmdName } from '#commands/framework/cmdName.ts'
import type { FormatPainterData } from '#commands/modify/formatPainter/formatPainterJig.ts'
import type { CommandAttrs } from '#editor/ports.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'

/**
 * Names the panel, the dialog and the command's external UI alike, so that showDialog finds the
 * panel registered below.
 */
const KEY = 'formatProperty'

/** The painter ends when the user asks for its settings, and starts again with what was chosen. */
export default feature({
  init(app: VelmoraApp) {
    const onEnd = (data?: Partial<FormatPainterData>) => {
      // The command also ends in other ways. Without that wish, or without a source object to
      // show, no dialog opens.
      if (!data?.setting || !data.originEnt) return
      // Carries the choice from one event to the next. After a cancel it is still undefined, so
      // closing starts nothing.
      let attrs: CommandAttrs | undefined
      app.dialogs.showDialog(KEY, { model: data.originEnt, options: data.input }, (event, chosen) => {
        // The choice is only stored here; the command waits for 'closed', so that it does not
        // start while the dialog is still open.
        if (event === 'confirm') attrs = chosen
        else if (event === 'closed' && attrs) app.triggerCmd({ cmd: CmdName.FORMAT_PAINTER, attrs })
      })
    }
    // Hooks `onEnd` to the command; nothing else here opens the dialog.
    app.registerCmdExternalUI({ cmd: CmdName.FORMAT_PAINTER, key: KEY, externalUI: { onEnd } })
  },
  panels: { [KEY]: () => import('./MatchPropertiesDialog.tsx') },
  messages: {
    'matchProperties.setColor': { en: 'Color', cn: '颜色', tw: '顏色', ru: 'Цвет' },
    'matchProperties.setLayer': { en: 'Layer', cn: '图层', tw: '圖層', ru: 'Слой' },
    'matchProperties.setLineType': { en: 'Linetype', cn: '线型', tw: '線型', ru: 'Тип линий' },
    'matchProperties.setLineTypeScale': {
      en: 'Linetype scale',
      cn: '线型比例',
      tw: '線型比例',
      ru: 'Масштаб типа линий',
    },
    'matchProperties.setLineWeight': { en: 'Lineweight', cn: '线宽', tw: '線寬', ru: 'Вес линий' },
    'matchProperties.setDimension': { en: 'Dimension', cn: '标注', tw: '標註', ru: 'Размеры' },
    'matchProperties.setText': { en: 'Text', cn: '文字', tw: '文字', ru: 'Текст' },
    'matchProperties.setHatch': { en: 'Hatch', cn: '图案填充', tw: '填充線', ru: 'Штриховка' },
    'matchProperties.setPolylinePlus': {
      en: 'Width of polylines',
      cn: '多段线宽度',
      tw: '聚合線寬度',
      ru: 'Ширина полилиний',
    },
  },
})
