import { BuiltInViewModeConfigMapping, type ViewModeConfig } from '#commands/framework/authorization.ts'
import type { CommandEntry, EditorParts } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'

/** What features do at the start of the page, before a drawing is shown, and once it is there. */

/** One that fails must not take the page with it. */
function attempt(what: string, run: () => void): void {
  try {
    run()
  } catch (error) {
    console.error(`VelmoraApp 初始化错误: ${what}`, error)
  }
}

export function initApp(app: VelmoraApp): void {
  app.registries.features.forEach((feature, i) => {
    attempt(`feature ${i}`, () => feature.init?.(app))
  })
  attempt('plug-ins', () => app.initPlugins())
}

/** The commands that the mode of the page allows, without those that the open drawing is not for. */
export function commandConfig(app: VelmoraApp, editor?: VelmoraEditor2d): ViewModeConfig {
  const isOffered = ({ offered }: CommandEntry) => !offered || (editor !== undefined && offered(editor))
  const configs = new BuiltInViewModeConfigMapping([...app.registries.commands].filter(isOffered))
  return app.editorMode === DrawingMode.read ? configs.read : configs.edit
}

export function premountApp(app: VelmoraApp, editor: VelmoraEditor2d, parts: Partial<EditorParts>): void {
  editor.loadConfig(commandConfig(app), true)
  Object.assign(editor, parts)
  for (const feature of app.registries.features) attempt('premount', () => void feature.premount?.(editor))
}

export function mountApp(app: VelmoraApp, editor: VelmoraEditor2d, firstMount: boolean): void {
  attempt('commands', () => {
    const config = commandConfig(app, editor)
    // Plug-ins add the commands that they allow, and only then is the editor told.
    editor.loadConfig(firstMount ? app.mountPlugins(editor, { config, viewMode: app.editorMode }).config : config)
  })
  for (const feature of app.registries.features)
    attempt('mount', () => {
      const end = feature.mount?.(editor)
      if (end) editor.events.unMounted.onceEventListener(end)
    })
}
