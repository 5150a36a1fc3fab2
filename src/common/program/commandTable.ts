import { EventManager } from '../events.ts'
import type { CommandEntry } from '../feature.ts'

/** All commands of a page by name. Whoever needs one asks here, and hears when there are others. */
export class CommandTable {
  private readonly own: ReadonlyMap<string, CommandEntry>
  private readonly added = new Map<string, CommandEntry>()
  /** A command was added or taken away; `isNew` where nobody knew the name before. */
  readonly changed = new EventManager<[name: string, isNew: boolean]>()

  constructor(own: Iterable<CommandEntry> = []) {
    this.own = new Map([...own].map((entry) => [entry.name, entry]))
  }

  has(name: string): boolean {
    return this.added.has(name) || this.own.has(name)
  }
  get(name: string): CommandEntry | undefined {
    return this.added.get(name) ?? this.own.get(name)
  }
  get names(): string[] {
    return [...new Set([...this.own.keys(), ...this.added.keys()])]
  }
  [Symbol.iterator](): Iterator<CommandEntry> {
    return this.names.map((name) => this.get(name) as CommandEntry)[Symbol.iterator]()
  }

  /** Stands before the program's own command of that name, until it is removed. */
  add(entry: CommandEntry): void {
    const isNew = !this.has(entry.name)
    this.added.set(entry.name, entry)
    this.changed.dispatch(entry.name, isNew)
  }
  remove(name: string): void {
    if (this.added.delete(name)) this.changed.dispatch(name, false)
  }
}
