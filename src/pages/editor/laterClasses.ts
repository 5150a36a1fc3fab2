import type { ObjectClassManager } from '#common/program/classManager.ts'
import { type CommandEntry, disciplineOf, type Feature, type LazyCommand } from '#common/feature.ts'

/** What the `names.ts` of a discipline exports: lists of names, type names among them. */
type Names = Readonly<Record<string, unknown>>

const textsIn = (value: unknown): string[] =>
  typeof value === 'object' && value ? Object.values(value).filter((text) => typeof text === 'string') : []

/**
 * The classes of the disciplines' objects. A drawing waits for those that its records name; the others come once it is on
 * the screen, and commands wait for them.
 */
export class LaterClasses {
  private readonly groups = new Map<string, Feature[]>()
  private readonly fetched = new Map<string, Promise<void>>()
  private readonly names = new Map<string, Set<string>>()

  constructor(
    private readonly classes: Pick<ObjectClassManager, 'isRegisteredClass' | 'registerModel'>,
    features: readonly Feature[],
    names: Readonly<Record<string, Names>>,
  ) {
    for (const feature of features)
      if (feature.laterClasses) {
        const discipline = disciplineOf(feature.folder)
        this.groups.set(discipline, [...(this.groups.get(discipline) ?? []), feature])
      }
    for (const [path, lists] of Object.entries(names)) {
      const discipline = disciplineOf(path.replace(/^(\.*\/)*/, ''))
      this.names.set(discipline, new Set(Object.values(lists).flatMap(textsIn)))
    }
  }

  private fetchGroup(discipline: string): Promise<void> {
    const known = this.fetched.get(discipline)
    if (known) return known
    const features = this.groups.get(discipline) ?? []
    const fetched = Promise.all(features.map(({ laterClasses }) => laterClasses?.())).then((lists) => {
      for (const model of lists.flat()) if (model) this.classes.registerModel(model, false)
    })
    this.fetched.set(discipline, fetched)
    fetched.catch(() => this.fetched.delete(discipline))
    return fetched
  }

  all = async (): Promise<void> => {
    await Promise.all([...this.groups.keys()].map((discipline) => this.fetchGroup(discipline)))
  }

  /** Those of the disciplines that know one of the types, and all when it is still missing then. */
  fetch = async (types: ReadonlySet<string>): Promise<void> => {
    const known = [...this.groups.keys()].filter((discipline) =>
      [...types].some((type) => this.names.get(discipline)?.has(type)),
    )
    await Promise.all(known.map((discipline) => this.fetchGroup(discipline)))
    if ([...types].some((type) => !this.classes.isRegisteredClass(type))) await this.all()
  }

  /** A command finds the classes of all objects. */
  awaitedBy(entry: CommandEntry): CommandEntry {
    const { cmd } = entry
    if (typeof cmd === 'function') return entry
    let isReady = false
    const waiting: LazyCommand = {
      get loaded() {
        return isReady ? cmd.loaded : undefined
      },
      load: async () => {
        const [loaded] = await Promise.all([cmd.load(), this.all()])
        isReady = true
        return loaded
      },
    }
    return { ...entry, cmd: waiting }
  }
}
