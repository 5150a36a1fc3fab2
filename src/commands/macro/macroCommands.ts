import { EmptyCmd } from '../framework/baseCmd.ts'
import { messageText } from '../framework/input/text.ts'
import type { MacroService } from './macroService.ts'

/** Begins to write down what the user does. Called again, it saves that as a script. */
export class RecordMacroCmd extends EmptyCmd {
  override onEnd(): void {
    const { editor } = this
    const service = editor.macroRecorder && (editor.macroService as MacroService | undefined)
    if (!service) {
      editor.recordMacro?.()
      editor.inputViewController.updateCommandLineContent(messageText(editor.intl, 'tips.macro.recording'))
      return
    }
    const { interpreter } = service
    const macro = service.stop()
    editor.cleanMacro?.()
    void interpreter.compile(macro).then((text) => interpreter.download(text, 'macro'))
  }
}

/** Does what a script says that the user chooses. */
export class PlayMacroCmd extends EmptyCmd {
  override onEnd(): void {
    const { editor, view } = this
    const input = view.canvasElement.ownerDocument.createElement('input')
    Object.assign(input, { type: 'file', accept: '.lsp' })
    input.addEventListener('change', () => {
      const [file] = input.files ?? []
      if (file) void editor.runMacro?.().load(file, true)
    })
    input.click()
  }
}
