/*
 * Compiles a macro node to script text, reads a script file as text, and offers text for download
 * as a .lsp file; parsing is left to the caller.
 */
import { openDownloadDialog, readFileAsText } from '#common/page/page.ts'
import { compileFlow } from './script.ts'
import type { MacroNode } from './vocabulary.ts'

/** Macros as files. */
export class MacroScriptInterpreter {
  async compile(macro: MacroNode): Promise<string> {
    return compileFlow([macro])
  }
  load(file: Blob): Promise<string> {
    return readFileAsText(file)
  }
  download(text: string, name: string): void {
    openDownloadDialog(new Blob([text], { type: 'text/plain' }), `${name}.lsp`, 0)
  }
}
