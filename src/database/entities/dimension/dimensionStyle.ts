/*
 * Keeps a drawing's dimension styles: a shared set of values under `allDim` plus overrides for
 * single kinds of dimension. A dimension asks by its type name and gets the shared values with
 * that kind's overrides merged in. The create, update and destroy hooks keep the drawing's list in
 * step and then dispatch one event, so listeners run after the list has changed.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { objectReplaceForRead } from '#common/objects.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { DimensionStyleUses, type StyleOverrides, useOf } from './style.ts'
import { DbDimensionStyleInfo, type StyleInfoAttrs } from './styleInfo.ts'

export type DimensionStyleAttrs = ObjectAttrs & {
  name: string
  standard?: boolean
  current?: boolean
} & { [use in DimensionStyleUses]?: StyleOverrides | null }

/** The named look of dimensions. */
export class DbDimensionStyle extends DbObject<DimensionStyleAttrs> {
  static override readonly typeName: string = ObjectNameEnum.DimensionStyle
  static override readonly drawingAttributeName: string = 'dimensionStyles'
  /**
   * One path for each use, since every set of overrides can name its own text style, as in
   * `allDim.text.textStyleId`.
   */
  static override readonly refs: readonly RefPath[] = Object.values(DimensionStyleUses).map((use) => ({
    path: `${use}.text.textStyleId`,
    type: RefIdType.TextStyle,
  }))

  /** A style that says nothing yet is made for the scale at which the drawing is printed. */
  override beforeSetAttrs(record: DimensionStyleAttrs): DimensionStyleAttrs {
    const filled = super.beforeSetAttrs(record)
    const { drawingRatio = 1 } = this._drawing?.systemVariable ?? {}
    // Only a missing or null `allDim` is filled; an empty object stays as it is. A ratio of 100
    // gives `{ fit: { dimScale: 100 } }`.
    filled.allDim ??= drawingRatio === 1 ? {} : { fit: { dimScale: drawingRatio } }
    return filled
  }

  /** A new one for each dimension, which lays its own values over it. */
  getDimensionStyleInfoByType(typeName?: string): DbDimensionStyleInfo {
    const { allDim } = this.attrs
    const use = useOf(typeName)
    const angleAlign = use === DimensionStyleUses.ANGULAR && allDim?.text?.angleTextAlign
    // The angular alignment goes into a copy, because writing to `allDim.text` would change the
    // stored style for other kinds too.
    const common = angleAlign ? { ...allDim, text: { ...allDim.text, textAlign: angleAlign } } : (allDim ?? {})
    const record = objectReplaceForRead(common, use && this.attrs[use])
    return new DbDimensionStyleInfo(record as StyleInfoAttrs, this._drawing)
  }

  private announce(): void {
    this._drawing.events.onDimStyleUpdate.dispatch()
  }
  override onCreate(attrs?: DimensionStyleAttrs): void {
    this.reset(attrs)
    const { dimensionStyles } = this._drawing
    // Guards against listing the same object twice when it is created again.
    if (!dimensionStyles.includes(this)) dimensionStyles.push(this)
    this.announce()
  }
  override onUpdate(attrs?: DimensionStyleAttrs): void {
    this.reset(attrs)
    this._drawing.updateDimensionStyle(this)
    this.announce()
  }
  override onDestroy(noRender?: boolean): void {
    super.onDestroy(noRender)
    // Assigns a new array, so a reference taken earlier still holds the removed style.
    this._drawing.dimensionStyles = this._drawing.dimensionStyles.filter((style) => style !== this)
    this.announce()
  }
}

/** Also one that comes with pasted dimensions, before the drawing has it. */
export const dimensionStyleNamed = (drawing: DbDrawing, id = ''): DbDimensionStyle | undefined =>
  (drawing.tempDimensionStyleMap.get(id) ?? drawing.dimensionStyles.find(({ selId }) => selId === id)) as
    | DbDimensionStyle
    | undefined

export const isDbDimensionStyle = (object: unknown): object is DbDimensionStyle => object instanceof DbDimensionStyle
