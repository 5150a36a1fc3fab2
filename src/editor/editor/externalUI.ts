import type { CommandAttrs, ExternalUIEntry } from '../ports.ts'

export interface RegisteredUI extends ExternalUIEntry {
  key: string
  order: number
  isExternalCmd(cmdName: string, attrs: CommandAttrs): boolean
}

/** The panels and dialogs that take part in the commands of one editor. */
export class ExternalUIs {
  private readonly byCommand = new Map<string, RegisteredUI[]>()

  /** `exclusive` drops everything that the command had; otherwise only the entry of the same key is replaced. */
  register(props: ExternalUIEntry, exclusive = false): void {
    const { key = props.cmd } = props
    const kept = exclusive ? [] : this.list(props.cmd).filter((other) => other.key !== key)
    const entry = { order: kept.length + 1, isExternalCmd: () => true, ...props, key }
    const orderOf = (e: RegisteredUI) => e.order ?? Number.MAX_VALUE
    this.byCommand.set(
      props.cmd,
      [...kept, entry].sort((a, b) => orderOf(a) - orderOf(b)),
    )
  }

  unregister(cmdName: string, key?: string): void {
    const list = this.byCommand.get(cmdName)
    if (!list?.length) return
    const at = list.findIndex((e) => e.key === key)
    if (key === undefined) this.byCommand.set(cmdName, [])
    else if (at >= 0) this.byCommand.set(cmdName, list.toSpliced(at, 1))
  }

  list(cmdName: string): RegisteredUI[] {
    return this.byCommand.get(cmdName) ?? []
  }
}
