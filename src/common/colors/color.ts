/*
 * Represents colours on two levels. ColorBase holds plain data with the name of their model and
 * converts by building a model object, calling the method named after the target and wrapping the
 * result. Color stands above it for what a drawing stores: it picks one of four implementations,
 * two of which extend ColorBase, while the other two only say that the layer or the block decides.
 * Whatever is read from a Color for drawing goes through ColorBase, with white in place of those
 * two. Instances are not changed after construction; an edit gives a new object.
 */
import {
  canTransformColor,
  type ColorData,
  type ColorModel,
  type ColorModelName,
  getColorModelInstance,
} from './colorModels.ts'
import { colorWord } from './colorWords.ts'
import { rgb2hex } from './palette.ts'

export { raw2rgb } from './colorModels.ts'
export {
  aci2gray,
  aci2rgb,
  getHEXFromACIIndex,
  getHexFromRGB,
  hex2aci,
  hex2rgb,
  invertColor,
  isValidColorIndex,
  isValidColorName,
  numberReg,
  rgb2hex,
} from './palette.ts'

/** How a colour is given. */
export const ColorMethod = {
  ByLayer: 'ByLayer',
  ByBlock: 'ByBlock',
  ByACI: 'ByACI',
  ByColor: 'ByColor',
} as const
export type ColorMethod = keyof typeof ColorMethod

/** Palette indexes with a name. */
export const IndexColorEnum = {
  ByLayer: '-1',
  RED: '1',
  YELLOW: '2',
  GREEN: '3',
  CYAN: '4',
  BLUE: '5',
  MAGENTA: '6',
  WHITE: '7',
  GRAY: '8',
  FIXED_WHITE: '255',
  BLACK: '250',
} as const
export type IndexColorEnum = (typeof IndexColorEnum)[keyof typeof IndexColorEnum]

/** The stored colour values that the program itself uses. */
export const DEFAULT_COLOR = {
  byLayer: 'ByLayer',
  byBlock: 'ByBlock',
  /** No fill. */
  none: 'none',
  whiteIndex: IndexColorEnum.WHITE,
  white: '#ffffff',
  black: '#000000',
  previewColor: '#3b9eff',
  selectColor: '#ff9f1a',
  geometryColor: '#2f6fed',
  axisDimensionColor: IndexColorEnum.GREEN,
  red: IndexColorEnum.RED,
  grey: IndexColorEnum.GRAY,
  boxSelect: { encloseColor: '#2f6fed', intersectColor: '#2fa84f' },
  area: { addingColor: '#2fa84f', subtractingColor: '#e5484d' },
} as const

/**
 * With a model name the data go to that model as they are. Without one only a text can tell its
 * model, so a number or a list is refused here.
 */
const readModel = (color: unknown, modelName?: ColorModelName): ColorModel => {
  if (modelName) return getColorModelInstance(modelName, color)
  // Null and undefined pass this test and end as the default of the RGB model, which is black.
  if (typeof (color ?? '') !== 'string') throw new Error(`No color model reads ${JSON.stringify(color)}`)
  return getColorModelInstance(color as string)
}

/** A colour in one model, which can be had in every other. It never changes. */
export class ColorBase {
  readonly data: ColorData
  readonly modelName: ColorModelName

  /** Takes the data with their model, a colour text, or another colour. */
  constructor(color: ColorData | ColorBase, modelName?: ColorModelName) {
    // Another ColorBase brings its own model, so a model name given beside it has no effect. Its
    // channels are copied when the model object is built, so the two colours share no list.
    const model = color instanceof ColorBase ? color.model() : readModel(color, modelName)
    this.data = model.data
    this.modelName = model.modelName
  }

  /**
   * Built anew from name and data at each call. The name is needed because data don't describe
   * themselves: HEX data, for example, have lost their "#".
   */
  private model(): ColorModel {
    return getColorModelInstance(this.modelName, this.data)
  }

  translate(modelName: ColorModelName): ColorBase {
    // A copy in the same model keeps the alpha, which a conversion between channel models drops.
    if (modelName === this.modelName) return new ColorBase(this)
    const own = this.model()
    // Without a direct method the way leads through RGB, whose class has a method for each of the
    // other models. HEX to HSL, for example, is hex.rgb() and then hsl().
    const source = canTransformColor(this.modelName, modelName) ? own : own.rgb()
    // The methods are found by name: "HSL" calls hsl(). Renaming a conversion method of a model
    // class therefore breaks this call, and the cast hides it from the compiler.
    const converted = (source as unknown as Record<string, () => ColorModel>)[modelName.toLowerCase()]()
    return new ColorBase(converted.data, modelName)
  }

  aci(): ColorBase {
    return this.translate('ACI')
  }

  cmyk(): ColorBase {
    return this.translate('CMYK')
  }

  gray(): ColorBase {
    return this.translate('GRAY')
  }

  hcg(): ColorBase {
    return this.translate('HCG')
  }

  hex(): ColorBase {
    return this.translate('HEX')
  }

  hsl(): ColorBase {
    return this.translate('HSL')
  }

  hsv(): ColorBase {
    return this.translate('HSV')
  }

  hwb(): ColorBase {
    return this.translate('HWB')
  }

  raw(): ColorBase {
    return this.translate('RAW')
  }

  rgb(): ColorBase {
    return this.translate('RGB')
  }

  xyz(): ColorBase {
    return this.translate('XYZ')
  }

  /** Reads a channel or, given a value, makes the colour that has it there. */
  getset(model: ColorModelName, chanidx: number, modifier?: (value: number) => number): ChannelAccessor {
    const access = (value?: number) => {
      // The model must be one whose data are a list of channels; the number of an ACI colour can't
      // be spread. The copy keeps this colour unchanged.
      const channels = [...(this.translate(model).data as readonly number[])]
      // Compared with undefined so that zero is written, not read: lightness(0) gives black.
      if (value === undefined) return channels[chanidx]
      // The modifier is applied to a written value only and can clamp it, such as 300 to 255.
      channels[chanidx] = modifier ? modifier(value) : value
      return new ColorBase(channels, model)
    }
    return access as ChannelAccessor
  }

  /**
   * The getter returns a function, so lightness() reads the third HSL channel and lightness(30)
   * gives a new colour in the HSL model.
   */
  get lightness(): ChannelAccessor {
    return this.getset('HSL', 2)
  }

  /** The text of the colour, in another model if one is named. */
  toString(format?: ColorModelName): string {
    return (format ? this.translate(format) : this).model().toString()
  }
}

/**
 * The call without an argument reads a number; the call with one returns a new colour and leaves
 * the old one as it was.
 */
export interface ChannelAccessor {
  (): number
  (value: number): ColorBase
}

/**
 * What Color needs of each implementation. Whether there is something to draw is not asked here:
 * Color tests for ColorBase instead.
 */
interface ColorImpl {
  readonly methodName: ColorMethod
  clone(): ColorImpl
  toString(format?: ColorModelName): string
}

export class ColorImplByLayer implements ColorImpl {
  readonly methodName = ColorMethod.ByLayer

  clone(): ColorImplByLayer {
    return new ColorImplByLayer()
  }

  toString(): string {
    return DEFAULT_COLOR.byLayer
  }
}

export class ColorImplByBlock implements ColorImpl {
  readonly methodName = ColorMethod.ByBlock

  clone(): ColorImplByBlock {
    return new ColorImplByBlock()
  }

  toString(): string {
    return DEFAULT_COLOR.byBlock
  }
}

export class ColorImplByACI extends ColorBase implements ColorImpl {
  readonly methodName = ColorMethod.ByACI

  constructor(readonly colorIndex: number) {
    // The ACI model checks the index, so one outside the palette's range throws here.
    super(colorIndex, 'ACI')
  }

  clone(): ColorImplByACI {
    return new ColorImplByACI(this.colorIndex)
  }
}

export class ColorImplByColor extends ColorBase implements ColorImpl {
  readonly methodName = ColorMethod.ByColor

  clone(): ColorImplByColor {
    // The model name must go along: HEX data such as "ff0000" would otherwise be read as a colour
    // name, and a number would be refused.
    return new ColorImplByColor(this.data, this.modelName)
  }
}

/**
 * Chooses the implementation. A list counts as red, green and blue, and another Color is cloned.
 * The names of layer and block are compared in their exact spelling; "bylayer" goes on as a colour
 * text and is refused as an unknown name.
 */
function createImpl(color: ColorData | Color, model?: ColorModelName): ColorImpl {
  if (Array.isArray(color)) return new ColorImplByColor(color, 'RGB')
  if (color instanceof Color) return color._colorImpl.clone()
  if (color === DEFAULT_COLOR.byLayer) return new ColorImplByLayer()
  if (color === DEFAULT_COLOR.byBlock) return new ColorImplByBlock()
  // The text "1" takes this way too and ends in a ColorImplByColor whose model is ACI. Only a call
  // that names the model reaches ColorImplByACI.
  if (model !== 'ACI') return new ColorImplByColor(color as ColorData, model)
  if (typeof color !== 'number') throw new Error('Expected a type number value for ACI color')
  return new ColorImplByACI(color)
}

/** A stored colour value. */
export class Color {
  readonly _colorImpl: ColorImpl

  constructor(color: ColorData | Color, model?: ColorModelName) {
    this._colorImpl = createImpl(color, model)
  }

  static create(value: ColorData | Color): Color {
    return new Color(value)
  }

  /** The stored value for what a user typed: a colour word, an index, or red, green and blue; null for anything else. */
  static formatColorInput(value: string): string | null {
    const key = value.toLowerCase()
    // Only own keys count, otherwise the typed word "constructor" would find an inherited
    // function.
    if (Object.hasOwn(colorWord, key)) return colorWord[key]
    // Compared in the original case, because stored values such as "ByLayer" have capitals.
    if (Object.values(colorWord).includes(value)) return value
    // Both the plain and the full-width comma separate. A blank part is made NaN by hand, since
    // Number would turn it into zero.
    const parts = key.split(/[,\uff0c]/).map((part) => (part.trim() ? Number(part) : Number.NaN))
    // NaN fails both comparisons, so this one test refuses words, gaps and numbers out of range.
    if (parts.length !== 3 || !parts.every((part) => part >= 0 && part <= 255)) return null
    return new Color(parts).colorValue
  }

  /** What is drawn; a colour that only the layer or the block knows counts as white. */
  private get shown(): ColorBase {
    return this._colorImpl instanceof ColorBase ? this._colorImpl : new ColorBase(DEFAULT_COLOR.white)
  }

  /**
   * Asks for the model and not for the class, because a colour created from the text "1" has an
   * index as well. Null means that the colour has none.
   */
  get colorIndex(): number | null {
    const impl = this._colorImpl
    return impl instanceof ColorBase && impl.modelName === 'ACI' ? (impl.data as number) : null
  }

  /** The form in which drawings store the colour. */
  get colorValue(): string {
    if (!(this._colorImpl instanceof ColorBase)) return this._colorImpl.toString()
    // The comparison is with null because the number zero would fail a test for truth. A colour
    // without an index becomes hexadecimal text, whatever its model.
    return this.colorIndex === null ? rgb2hex(this.shown.rgb().data as readonly number[]) : String(this.colorIndex)
  }

  /** One number with red in the high byte. */
  rgbNumber(): number {
    // Goes through the hexadecimal text, so the number has the same rounding as the stored value:
    // "#ff0000" gives 0xff0000.
    return Number.parseInt(rgb2hex(this.shown.rgb().data as readonly number[]).slice(1), 16)
  }

  /** From 0, black, to 100, white. */
  lightness(): number {
    return this.shown.lightness()
  }
}
