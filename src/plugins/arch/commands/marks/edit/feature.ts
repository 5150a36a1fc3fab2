/*
 * Registers eight commands that change existing marks, one for each type of mark, with their
 * context menus and texts. Each command lists its type in `spec.edits`, and `contextMenu` repeats
 * the same type as a key, so the two must agree. The command classes share one module that is
 * loaded on demand, and `update` picks one out of it by name.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The loader must give the command as `default`, while the module exports its classes by name,
 * hence the wrapping. `keyof typeof import` is a type only: it makes a misspelt class name a
 * compile error without loading the module. `as never` silences the check of the class itself, so
 * the compiler will not notice an export of the wrong kind.
 */
const update = (name: keyof typeof import('./updateMarkCmds.ts')) =>
  lazyCmd(async () => ({ default: (await import('./updateMarkCmds.ts'))[name] as never }))
/** A double click on a mark starts them, and its right click. */
const edits = (name: string, type: string, cmd: ReturnType<typeof lazyCmd>) => ({
  ...{ name, cmd, internal: true, spec: { edits: [type] } },
})

/**
 * A new type of mark needs an entry in `commands`, one in `contextMenu`, and a title under `cmd.`
 * plus the command's name.
 */
export default feature({
  commands: [
    edits('updateLeadDimension', 'leadDimension', update('UpdateLeadDimensionCmd')),
    edits('updateArrowDimension', 'arrowDimension', update('UpdateArrowDimensionCmd')),
    edits('updateMethodDimension', 'methodDimension', update('UpdateMethodDimensionCmd')),
    edits('updateElevationDimension', 'elevationDimension', update('UpdateElevationDimensionCmd')),
    edits('updateGraphDimension', 'graphDimension', update('UpdateGraphDimensionCmd')),
    edits('updateCutIndexDimension', 'cutIndexDimension', update('UpdateCutIndexDimensionCmd')),
    edits('updatePointingIndexDimension', 'pointingIndexDimension', update('UpdatePointingIndexDimensionCmd')),
    edits('updateCutIndexSymbol', 'cutIndexSymbol', update('UpdateCutIndexSymbolCmd')),
  ],
  contextMenu: {
    leadDimension: ['updateLeadDimension', 'dzText'],
    arrowDimension: ['updateArrowDimension', 'dzText'],
    methodDimension: ['updateMethodDimension', 'dzText'],
    elevationDimension: ['updateElevationDimension'],
    graphDimension: ['updateGraphDimension'],
    cutIndexDimension: ['updateCutIndexDimension', 'dzText'],
    pointingIndexDimension: ['updatePointingIndexDimension', 'dzText'],
    cutIndexSymbol: ['updateCutIndexSymbol', 'textReset'],
  },
  messages: {
    'cmd.updateLeadDimension': { en: 'Change leader', cn: '编辑引出标注', tw: '編輯引出標註', ru: 'Изменить выноску' },
    'cmd.updateArrowDimension': { en: 'Change arrow', cn: '编辑箭头引注', tw: '編輯箭頭引註', ru: 'Изменить стрелку' },
    'cmd.updateMethodDimension': {
      en: 'Change construction layers',
      cn: '编辑做法标注',
      tw: '編輯做法標註',
      ru: 'Изменить состав конструкции',
    },
    'cmd.updateElevationDimension': {
      en: 'Change elevation',
      cn: '编辑标高标注',
      tw: '編輯標高標註',
      ru: 'Изменить отметку',
    },
    'cmd.updateGraphDimension': {
      en: 'Change drawing title',
      cn: '编辑图名标注',
      tw: '編輯圖名標註',
      ru: 'Изменить название чертежа',
    },
    'cmd.updateCutIndexDimension': {
      en: 'Change section index',
      cn: '编辑剖切索引',
      tw: '編輯剖切索引',
      ru: 'Изменить ссылку на разрез',
    },
    'cmd.updatePointingIndexDimension': {
      en: 'Change detail index',
      cn: '编辑指向索引',
      tw: '編輯指向索引',
      ru: 'Изменить ссылку на узел',
    },
    'cmd.updateCutIndexSymbol': {
      en: 'Change section mark',
      cn: '编辑剖切符号',
      tw: '編輯剖切符號',
      ru: 'Изменить знак разреза',
    },
    'arch.mark.select': {
      en: 'Select marks to change ({A}), then press Enter',
      cn: '选择要修改的标注（{A}），按回车确认',
      tw: '選擇要修改的標註（{A}），按 Enter 確認',
      ru: 'Выберите обозначения ({A}) и нажмите Enter',
    },
  },
})
