import type { StoredTypeName } from '#common/objectTypes.ts'
import type { Pt } from './regions.ts'
import { point, type Shape } from './records.ts'

export type Store = (type: StoredTypeName, attrs: Record<string, unknown>) => string

const byLayer = { color: 'ByLayer', lineType: 'ByLayer', lineWeight: -1 }

interface Placement {
  /** Degrees. */
  rotate?: number
  mirrored?: boolean
  /** Values of the block's fields by name. */
  edit?: Record<string, string>
}

/** Writes the objects of a drawing, and finds layers, styles and blocks by their names. */
export class Pen {
  constructor(
    readonly write: Store,
    private readonly ids = new Map<string, string>(),
    private readonly owner?: string,
    /** How much larger signs and letters are than on paper. */
    readonly ratio = 100,
  ) {}

  /** Everything that this one writes belongs to the sheet or block. */
  inside(owner: string): Pen {
    return new Pen(this.write, this.ids, owner, this.ratio)
  }

  /** Writes elsewhere, and knows the same names. */
  writing(write: Store): Pen {
    return new Pen(write, this.ids, this.owner, this.ratio)
  }
  /** The same, without a trace. */
  trial(write: Store): Pen {
    return new Pen(write, new Map(this.ids), this.owner, this.ratio)
  }

  know(type: StoredTypeName, name: string, id: string): void {
    this.ids.set(`${type} ${name}`, id)
  }

  id(type: StoredTypeName, name: string): string {
    const id = this.ids.get(`${type} ${name}`)
    if (!id) throw new Error(`There is no ${type} "${name}" yet`)
    return id
  }

  define(type: StoredTypeName, name: string, attrs: object = {}): string {
    const id = this.write(type, { name, ...attrs })
    this.know(type, name, id)
    return id
  }

  /** Later shapes lie above earlier ones. */
  draw(layer: string, ...shapes: readonly Shape[]): string[] {
    const common = { ...(this.owner && { parent_id: this.owner }), layerId: this.id('layer', layer), ...byLayer }
    return shapes.map(({ type, ...attrs }) => this.write(type, { ...common, ...attrs }))
  }

  /** On layer "0", so that every reference gives the block the look of its own layer. */
  block(name: string, ...shapes: readonly Shape[]): void {
    const id = this.define('extract', name, { units: 4 })
    this.inside(id).draw('0', ...shapes)
  }

  reference(block: string, at: Pt, { rotate = 0, mirrored = false, edit = {} }: Placement = {}): Shape {
    return {
      type: 'blockReference',
      extractId: this.id('extract', block),
      position: point(at),
      rotate,
      sx: mirrored ? -1 : 1,
      sy: 1,
      sz: 1,
      edit,
    }
  }

  insert(layer: string, block: string, at: Pt, placement?: Placement): void {
    this.draw(layer, this.reference(block, at, placement))
  }
}
