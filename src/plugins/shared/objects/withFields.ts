import type { ParamField } from '#common/program/paramFields.ts'
import { type PropertyGroup, type PropertyItem, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import type { DbCustomBlockEntity, PropertyOptions } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { toRadian } from '#geometry/base/angle.ts'

type Values = Record<string, unknown>

/** An object whose panel and whose rows of the property palette come from one table. */
export interface WithFields extends DbCustomBlockEntity<any> {
  readonly fields: readonly ParamField<any>[]
  readonly panelKey: string
  panelValues(): Values
  editEntityByUIParams(changes: Values): void
}

const METRES = 'm'

function itemOf({ field: name, message: intlId, kind, options, unit, keptAs, min, max }: ParamField): PropertyItem[] {
  if (kind === 'symbol') return []
  if (kind === 'switch') return [{ name, intlId, kind: 'select', options: YES_OR_NO_OPTIONS }]
  // Pictures are a list here, and texts that the user keeps a text.
  if (options && !keptAs) {
    const choices = options?.map(({ value, message }) => ({ value, ...labelOf(value, message) }))
    return [{ name, intlId, kind: 'select', options: choices }]
  }
  if (kind === 'text') return [{ name, intlId, kind: 'string' }]
  const shown = (limit?: number) => (limit === undefined || unit !== METRES ? limit : 1000 * limit)
  return [{ name, intlId, kind: unit === METRES ? 'linear-unit' : 'number', min: shown(min), max: shown(max) }]
}
const labelOf = (value: unknown, message?: string) => (message ? { labelIntlId: message } : { label: String(value) })

/** What may be stored for it; nothing when it makes no sense. */
function accepted({ kind, unit, min = -Infinity, max = Infinity }: ParamField, value: unknown): unknown {
  if (kind === 'switch') return value === true || value === 'true'
  if (kind !== 'number') return value
  const number = Number(value) / (unit === METRES ? 1000 : 1)
  return value !== '' && Number.isFinite(number) && number >= min && number <= max ? number : undefined
}

/**
 * Adds the table to a class. Values are parameters, but for "symbolId" and "rotate", which may be attributes of the
 * object, and the size, which changes its scale.
 */
export function withFields<T extends abstract new (...args: any[]) => DbCustomBlockEntity<any>>(Base: T) {
  abstract class Described extends Base implements WithFields {
    abstract get fields(): readonly ParamField<any>[]
    get panelKey(): string {
      return 'paramPanel'
    }
    /** The parameters that say how large it is drawn; the first one is asked for. */
    protected get sizeFields(): readonly string[] {
      return ['scale']
    }
    /** Those that turn it over, left to right and upside down. */
    protected get flipFields(): readonly [string, string] {
      return ['flipLR', 'flipUD']
    }

    panelValues(): Values {
      const { symbolId, rotate } = this.attrs
      return { ...(symbolId && { symbolId }), rotate, ...this.customedProps }
    }
    override editEntityByUIParams({ rotate, ...changes }: Values): void {
      const { attrs, sizeFields, flipFields } = this
      const before = attrs.customedProps
      const next = { ...attrs, customedProps: { ...before, ...changes } }
      if (changes.symbolId && attrs.symbolId) {
        next.symbolId = changes.symbolId as string
        const { symbolId: _symbol, ...props } = next.customedProps
        // One that is an attribute of the object is no parameter as well.
        next.customedProps = before.symbolId === undefined ? props : { ...props, symbolId: before.symbolId }
      }
      const [main] = sizeFields
      const factor = Number(next.customedProps[main]) / Number(before[main])
      const size = factor > 0 && Number.isFinite(factor) ? factor : 1
      for (const field of size === 1 ? [] : sizeFields) next.customedProps[field] = next.customedProps[main]
      const [x, y] = flipFields.map((flip) => (!next.customedProps[flip] === !before[flip] ? size : -size))
      Object.assign(next, { sx: attrs.sx * x, sy: attrs.sy * y })
      this.replaceAttrs(next)
      if (rotate !== undefined) this.rotate(toRadian(Number(rotate) - attrs.rotate), attrs.position)
    }

    /** Scaled or in a mirror it has other values. */
    protected override writePlacement(place: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean) {
      const { sx, sy } = this.attrs
      super.writePlacement(place, tf, skipChangedKeys)
      const [x, y] = [this.attrs.sx / sx, this.attrs.sy / sy]
      const before = this.attrs.customedProps
      const changes: Values = {}
      if (Math.abs(Math.abs(x) - 1) > 1e-9)
        for (const field of this.sizeFields)
          if (typeof before[field] === 'number') changes[field] = before[field] * Math.abs(x)
      for (const [i, field] of this.flipFields.entries())
        if ([x, y][i] < 0 && typeof before[field] === 'boolean') changes[field] = !before[field]
      if (Object.keys(changes).length)
        this.replaceAttrs({ ...this.attrs, customedProps: { ...before, ...changes } }, skipChangedKeys)
    }

    // ----- property palette -----

    override getProperty(options?: PropertyOptions): PropertyGroup[] {
      const items = this.askedFields.flatMap(itemOf)
      // Some are asked for only beside certain values of others.
      const reload = this.fields.some(({ when }) => when) ? { reload: true } : {}
      return [
        ...super.getProperty(options),
        { groupIntlId: 'noun.property.data', items: items.map((item) => ({ ...item, ...reload })) },
      ]
    }
    private get askedFields(): readonly ParamField[] {
      const values = this.panelValues()
      return this.fields.filter(({ field, when }) => field !== 'rotate' && when?.(values) !== false)
    }
    private fieldOf(key: string): ParamField | undefined {
      const name = key.replace(/^customedProps\./, '')
      return this.askedFields.find(({ field }) => field === name)
    }
    /** Heights are shown in millimetres. */
    override getPropertyByKey(key: string): unknown {
      const field = this.fieldOf(key)
      if (!field) return super.getPropertyByKey(key)
      const value = this.panelValues()[field.field] ?? field.default
      return field.unit === METRES ? Math.round(Number(value) * 1e6) / 1e3 : value
    }
    override setProperty(key: string, value: unknown): void {
      const field = this.fieldOf(key)
      if (!field) {
        super.setProperty(key, value)
        return
      }
      const stored = accepted(field, value)
      if (stored !== undefined) this.editEntityByUIParams({ [field.field]: stored })
    }
  }
  return Described
}

export const hasFields = (object: unknown): object is WithFields =>
  typeof object === 'object' && object !== null && 'panelValues' in object
