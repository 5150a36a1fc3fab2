import { clone } from '#common/objects.ts'
import type { CommandConfig } from '../editor/commands.ts'

export interface PluginExternalData {
  /** Plug-ins add the commands that their view mode allows. */
  config: CommandConfig
  viewMode: string
}

/** What a discipline hands in. */
export interface Plugin<App = any, Editor = any> {
  initPlugin?(app: App): void
  uninitPlugin?(app: App): void
  mountPlugin?(editor: Editor, firstMount: boolean, externalData: PluginExternalData): void
  getRegisterPluginCmdKeys?(): string[]
  triggerActionMap?: Record<string, (editor: Editor) => void>
}

interface PluginRecord {
  name: string
  plugin: Plugin
  inited: boolean
  mounted: boolean
}

interface PluginEditor {
  setAllRegisterPluginCmdKeys(pluginName: string, keys: string[]): void
}

export class Plugins {
  readonly pluginModelMap = new Map<string, PluginRecord>()
  /** Bar actions by name; of two plug-ins with the same name the later one wins. */
  readonly pluginTriggerActionMap = new Map<string, (editor: any) => void>()

  constructor(private readonly app: unknown) {}

  add(name: string, plugin: Plugin): void {
    this.pluginModelMap.set(name, { name, plugin, inited: false, mounted: false })
    for (const [action, run] of Object.entries(plugin.triggerActionMap ?? {}))
      this.pluginTriggerActionMap.set(action, run)
  }

  init(): void {
    for (const record of this.pluginModelMap.values()) {
      if (record.inited) continue
      record.plugin.initPlugin?.(this.app)
      record.inited = true
    }
  }

  /** Answers the configuration with the commands that the plug-ins added. */
  mount(editor: PluginEditor, data: PluginExternalData): PluginExternalData {
    const externalData = { ...data, config: clone(data.config) }
    for (const record of this.pluginModelMap.values()) {
      const { name, plugin } = record
      if (!plugin.mountPlugin || !record.inited || record.mounted) continue
      plugin.mountPlugin(editor, true, externalData)
      record.mounted = true
      editor.setAllRegisterPluginCmdKeys(name, plugin.getRegisterPluginCmdKeys?.() ?? [])
    }
    return externalData
  }
}
