/*
 * Completes the attributes of named text styles, so that a style without a font file, text size or
 * width factor still gets usable values. `beforeSetAttrs` fills the gaps in the very object it is
 * given and returns that object. The create, update and destroy hooks then keep the drawing's
 * record of its styles in step with each style object.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { getFontMappingByFontFamily, formatFontFamilyName } from './families.ts'
import { DbFontStore } from './fontStore.ts'

export interface TextStyleAttrs extends ObjectAttrs {
  name: string
  standard?: boolean
  current?: boolean
  fileName: string
  /** For Chinese and its neighbours. */
  bigFontFileName?: string
  /** 0 leaves the height to the texts. */
  textSize: number
  widthFactor: number
  /** Radians. */
  obliquingAngle?: number
  backwards?: boolean
  upsideDown?: boolean
  vertical?: boolean
}

export const standardTextStyle = { name: 'STANDARD', standard: true, current: true } as const

/** The named look of texts. */
export class DbTextStyle extends DbObject<TextStyleAttrs> {
  static override readonly typeName = ObjectNameEnum.TextStyle
  static override readonly drawingAttributeName = 'textStyles'

  /** For texts whose style is nowhere to be found. */
  static defaultTextStyle(drawing: DbDrawing): DbTextStyle {
    return new DbTextStyle({ ...standardTextStyle } as unknown as TextStyleAttrs, drawing)
  }

  override beforeSetAttrs(attrs: TextStyleAttrs): TextStyleAttrs {
    super.beforeSetAttrs(attrs)
    attrs.textSize ??= 0
    const mapped = getFontMappingByFontFamily(attrs.fileName).fontFamily
    if (!attrs.fileName) {
      // A style without a drawing, or in a drawing without a font store, falls back on the shared
      // store.
      const fonts = (this._drawing?.fontStore as DbFontStore | undefined) ?? DbFontStore.getInstance()
      attrs.fileName = fonts.defaultFontFamilyForSystem()
    } else if (mapped !== formatFontFamilyName(attrs.fileName)) attrs.fileName = mapped
    // Unlike the size above, a factor of 0 is replaced as well, since it would squeeze the letters
    // to no width.
    attrs.widthFactor ||= 1
    if (attrs.name === undefined || attrs.name === null) {
      attrs.name = ''
      console.log('The text style without name.', attrs.id ?? attrs.cid)
    }
    return attrs
  }

  override onCreate(attrs?: TextStyleAttrs): void {
    this.reset(attrs)
    this._drawing.addTextStyle(this)
  }
  override onUpdate(attrs?: TextStyleAttrs): void {
    this.reset(attrs)
    this._drawing.updateTextStyle(this)
    // Dispatched last, so that listeners find the style already reset and the drawing already
    // updated.
    this._drawing.events.onTextStyleUpdate.dispatch()
  }
  override onDestroy(noRender?: boolean): void {
    super.onDestroy(noRender)
    this._drawing.destroyTextStyle(this)
  }
}

export const isDbTextStyle = (object: unknown): object is DbTextStyle => object instanceof DbTextStyle
