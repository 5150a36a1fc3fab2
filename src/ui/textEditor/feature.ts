import { feature } from '#common/feature.ts'
import { dimensionCommands } from '#commands/dimension/names.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { TEXT_EDITOR, TextEditorUI } from './textEditorUI.ts'

export default feature({
  init(app: VelmoraApp) {
    const externalUI = new TextEditorUI(app.dialogs)
    for (const cmd of ['createMultiText', 'updateMultiText', 'createAnnotation', 'insertPostil', ...dimensionCommands])
      app.registerCmdExternalUI({ cmd, externalUI })
  },
  panels: { [TEXT_EDITOR]: () => import('./TextEditor.tsx') },
  messages: {
    'textEditor.content': { en: 'Text', cn: '文字', tw: '文字', ru: 'Текст' },
    'textEditor.bold': { en: 'Bold', cn: '粗体', tw: '粗體', ru: 'Полужирный' },
    'textEditor.italic': { en: 'Italic', cn: '斜体', tw: '斜體', ru: 'Курсив' },
    'textEditor.underline': { en: 'Underline', cn: '下划线', tw: '底線', ru: 'Подчёркнутый' },
  },
})
