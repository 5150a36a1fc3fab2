import type { ObjectClass } from '../feature.ts'

/** Classes by type name. */
export class ClassManager<C extends new (...args: any[]) => object = ObjectClass> {
  protected readonly _classMap = new Map<string, C>()

  registerClass(name: string, cls: C): void {
    if (this._classMap.has(name)) throw new Error(`Duplicated drawing object type: '${name}'!`)
    this._classMap.set(name, cls)
  }

  isRegisteredClass(name: string): boolean {
    return this._classMap.has(name)
  }

  getClass(name: string): C | undefined {
    return this._classMap.get(name)
  }

  create(name: string, attrs: object, drawing: unknown): InstanceType<C> {
    const cls = this._classMap.get(name)
    if (!cls) throw new Error(`Unknown model type: '${name}', please register it before using it!`)
    return new cls(attrs, drawing) as InstanceType<C>
  }
}

/** The classes of stored objects, with the lists of a drawing record in which each type stands. */
export class ObjectClassManager extends ClassManager<ObjectClass> {
  private readonly customNames = new Set<string>()
  private readonly serverClasses = new Set<ObjectClass>()
  /**
   * Type name to key of the drawing record, in the order of registration. A subclass shares the list of its base, which
   * stands here once, so that nobody reads its records twice.
   */
  readonly drawingNameMap = new Map<string, string>()
  /** Type name to key of a block definition's graphics, for every type. */
  readonly blockNameMap = new Map<string, string>()

  /** Whoever has classes that come later hands itself in. */
  fetch?: (typeNames: ReadonlySet<string>) => Promise<void>

  need(typeNames: ReadonlySet<string>): Promise<void> | undefined {
    const missing = new Set([...typeNames].filter((name) => !this.isRegisteredClass(name)))
    return missing.size ? this.fetch?.(missing) : undefined
  }

  override registerClass(name: string, cls: ObjectClass): void {
    super.registerClass(name, cls)
    this.serverClasses.add(cls)
  }

  /** A class that the server doesn't know: its objects travel under the type of the class that it extends. */
  registerCustomClass(name: string, cls: ObjectClass): void {
    super.registerClass(name, cls)
    this.customNames.add(name)
  }

  registerAttributeName(name: string, drawingAttributeName: string): void {
    this.blockNameMap.set(name, drawingAttributeName)
    if (![...this.drawingNameMap.values()].includes(drawingAttributeName)) {
      this.drawingNameMap.set(name, drawingAttributeName)
    }
  }

  /** Registers a class with its list; a type name that is already taken stays as it is. */
  registerModel(model: ObjectClass, isBuiltIn = true): void {
    const { typeName, drawingAttributeName } = model
    if (this.isRegisteredClass(typeName)) return
    if (isBuiltIn) this.registerClass(typeName, model)
    else this.registerCustomClass(typeName, model)
    if (drawingAttributeName) this.registerAttributeName(typeName, drawingAttributeName)
  }

  isCustomClass(name: string): boolean {
    return this.customNames.has(name)
  }

  /** The nearest class above a custom class that the server knows. */
  getBaseCustomClass(name: string): ObjectClass | undefined {
    let cls = this._classMap.get(name)
    while (cls && !this.serverClasses.has(cls)) cls = Object.getPrototypeOf(cls) as ObjectClass | undefined
    return cls
  }
}

export const createObjectClassManager = (): ObjectClassManager => new ObjectClassManager()

/** The application's registry; tests make their own. */
export const objectClassManager = createObjectClassManager()
