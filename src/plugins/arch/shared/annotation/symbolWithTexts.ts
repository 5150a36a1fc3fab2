import type { DbEntity } from '#database/core/objects/entity.ts'
import { type FormatOptions, readPath, writePath } from '#database/core/objects/properties.ts'
import { applyRecipe, type ObjectAttrs } from '#database/core/objects/record.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { type DbArchText, isDbArchText } from '../texts/archText.ts'
import { writtenText } from '../texts/layout.ts'
import type { Writing } from './writings.ts'

/**
 * A symbol that keeps its parameters in `customedProps` and builds its texts with the rest of its content. Its builder
 * names the parameter that each text shows: `archTextRecord({ writing: 'topText', … }, place)`.
 */
export class DbSymbolWithTexts<P extends object = Record<string, any>> extends DbCustomBlockEntity<P> {
  /** Paths in the parameters, in the order in which the incrementing text counts them. */
  static readonly writings: readonly Writing[] = []
  /** Parameters that the format painter and the panel of the object take over. */
  static readonly looks: readonly string[] = []
  static readonly panelKeys: readonly string[] = []

  private get kind(): typeof DbSymbolWithTexts {
    return this.constructor as typeof DbSymbolWithTexts
  }

  private writtenTexts(): DbArchText[] {
    return this.entities().filter((entity) => isDbArchText(entity) && entity.customedProps.writing) as DbArchText[]
  }
  getEditTexts(): DbMultiText[] {
    return this.writtenTexts().map((text) => text.toEditText())
  }

  private withWriting(path: string | undefined, text: string): this['attrs'] {
    const writing = this.kind.writings.find(({ content }) => content === path)
    if (!path) return this.attrs
    const change = writing?.read?.(text, this.customedProps) ?? { [path]: text }
    const customedProps = applyRecipe(this.customedProps, (draft) => {
      for (const [key, value] of Object.entries(change)) writePath(draft, key, value)
    })
    return { ...this.attrs, customedProps }
  }
  getAttrsAfterChangingText({ delta }: ObjectAttrs, index: number): this['attrs'] {
    return this.withWriting(this.writtenTexts()[index]?.customedProps.writing, writtenText(delta))
  }
  /** A copy with another text in this place. */
  getIncrementTextEntity(index: number, content: string): this {
    const copy = this.clone()
    copy.replaceAttrs(copy.withWriting(this.kind.writings[index]?.content, content))
    return copy
  }

  // ----- palette, painter, panel: parameters go by their own names -----

  private isParameter(key: string): boolean {
    return !(key in this.attrs) && readPath(this.customedProps, key) !== undefined
  }
  override getPropertyByKey(key: string): unknown {
    return this.isParameter(key) ? readPath(this.customedProps, key) : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const name = key.replace(/^customedProps\./, '')
    if (name === 'drawingRatio') this.drawingRatioChange(Number(value))
    else if (this.isParameter(name)) this.updateCustomedProps((draft) => writePath(draft, name, value))
    else super.setProperty(key, value)
  }

  private take(keys: readonly string[], from: Record<string, unknown>): void {
    const given = Object.fromEntries(keys.filter((key) => from[key] !== undefined).map((key) => [key, from[key]]))
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...given } })
  }
  /** Sizes and styles, never what is written. */
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (baseModel.typeName === this.typeName) this.take(this.kind.looks, baseModel.attrs.customedProps)
  }
  override editEntityByUIParams(params: Record<string, unknown>): void {
    this.take(this.kind.panelKeys, params)
  }
}
