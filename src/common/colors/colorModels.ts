/*
 * Gives each colour model a class that checks its data, writes them as text and converts them.
 * Conversions are methods named after the target model; each class has rgb(), and RGB has a method
 * for each other model, so two steps at most connect any pair. When the module loads, a loop at
 * the end enters the classes in two tables, one for construction by name and one that lists the
 * direct conversions. getColorModelInstance uses the first table, after finding the model of a
 * text by its beginning if no name is given.
 */
import {
  cmyk2rgb,
  gray2rgb,
  hcg2hsl,
  hcg2hsv,
  hcg2hwb,
  hcg2rgb,
  hsl2hcg,
  hsl2rgb,
  hsv2hcg,
  hsv2rgb,
  hwb2hcg,
  hwb2rgb,
  rgb2cmyk,
  rgb2hcg,
  rgb2hsl,
  rgb2hsv,
  rgb2hwb,
  rgb2xyz,
  xyz2rgb,
} from './colorConversions.ts'
import { str2cmyk, str2hsl, str2hsv, str2hwb, str2rgb } from './colorTexts.ts'
import {
  aci2rgb,
  hex2rgb,
  isValidColorIndex,
  isValidColorName,
  luminance,
  name2rgb,
  type Rgb,
  rgb2aci,
  rgb2hex,
  rgb2name,
} from './palette.ts'

export const ColorModelName = {
  ACI: 'ACI',
  CMYK: 'CMYK',
  GRAY: 'GRAY',
  HCG: 'HCG',
  HEX: 'HEX',
  HSL: 'HSL',
  HSV: 'HSV',
  HWB: 'HWB',
  RAW: 'RAW',
  RGB: 'RGB',
  XYZ: 'XYZ',
} as const
export type ColorModelName = keyof typeof ColorModelName

/**
 * The names in lower case are the names of the conversion methods, by which the registry searches
 * the classes.
 */
export const MODEL_NAMES = Object.values(ColorModelName).map((name) => name.toLowerCase() as Lowercase<ColorModelName>)

export type ColorData = string | number | readonly number[]

/**
 * Thrown when a channel model gets data that are no list, or a text that its reader can't read. It
 * keeps both parts for the caller.
 */
export class ColorTransferError extends Error {
  constructor(
    readonly text: string,
    readonly model: ColorModelName,
  ) {
    super(`"${text}" is not a valid ${model} color`)
    this.name = 'ColorTransferError'
  }
}

interface ColorModelClass {
  readonly modelName: ColorModelName
  new (...args: any[]): ColorModel
}

/** A colour in one model. A method named after another model converts into it. */
export abstract class ColorModel<D extends ColorData = ColorData> {
  abstract readonly data: D
  abstract rgb(): RGB
  abstract toString(): string

  /**
   * Read from the static field of the object's own class, so it is available in the base
   * constructor, before the data are set. A class without that field would have no name here.
   */
  get modelName(): ColorModelName {
    return (this.constructor as unknown as ColorModelClass).modelName
  }

  /**
   * Models without an alpha of their own are opaque.
   */
  get alpha(): number {
    return 1
  }
}

/**
 * Empty until the loop near the end of the module has run, so nothing may be constructed by name
 * before that.
 */
export const MODEL_CLASS_MAPPING = {} as Record<ColorModelName, ColorModelClass>
/** The models into which the objects of each model convert directly. */
export const MODEL_TRANSFORMABLE_MAPPING = {} as Record<ColorModelName, Set<string>>

/** The step by which a model class joins the registry. */
export function RegisterModel() {
  return (cls: ColorModelClass): void => {
    MODEL_CLASS_MAPPING[cls.modelName] = cls
    // Only methods that the class itself declares count, so a conversion inherited from a shared
    // base would not be listed. HSL declares rgb() and hcg() and gets these two.
    MODEL_TRANSFORMABLE_MAPPING[cls.modelName] = new Set(
      MODEL_NAMES.filter((name) => Object.hasOwn(cls.prototype, name)),
    )
  }
}

type ChannelData = readonly number[]

/** A model whose data are its channels and, optionally, the alpha. */
abstract class ChannelModel extends ColorModel<ChannelData> {
  readonly data: ChannelData

  /**
   * A list is taken without a check of its length or ranges; a text needs the reader that the
   * subclass passes on. HCG, GRAY and XYZ pass none, so a text makes them throw.
   */
  constructor(data: ChannelData | string, read?: (text: string) => number[] | undefined) {
    super()
    const channels = typeof data === 'string' ? read?.(data) : data
    if (!Array.isArray(channels)) throw new ColorTransferError(String(data), this.modelName)
    // Copied, so that a later change to the caller's list can't alter the colour.
    this.data = [...channels]
  }

  override get alpha(): number {
    // The alpha follows three channels; CMYK, with four, and GRAY, with one, override this.
    return this.data[3] ?? 1
  }
}

export class RGB extends ChannelModel {
  static readonly modelName = ColorModelName.RGB

  /**
   * The default is what getColorModelInstance returns when it gets neither text nor data: black.
   */
  constructor(data: ChannelData | string = [0, 0, 0]) {
    super(data, str2rgb)
  }

  toString(): string {
    return `${this.data.length > 3 ? 'rgba' : 'rgb'}(${this.data.join(', ')})`
  }

  rgb(): RGB {
    return new RGB(this.data)
  }

  aci(): ACI {
    return new ACI(rgb2aci(this.data))
  }

  cmyk(): CMYK {
    return new CMYK(rgb2cmyk(this.data))
  }

  gray(): GRAY {
    // Dividing by 2.55 turns 0 to 255 into per cent.
    return new GRAY([luminance(this.data) / 2.55])
  }

  hcg(): HCG {
    return new HCG(rgb2hcg(this.data))
  }

  hex(): HEX {
    return new HEX(rgb2hex(this.data))
  }

  hsl(): HSL {
    return new HSL(rgb2hsl(this.data))
  }

  hsv(): HSV {
    return new HSV(rgb2hsv(this.data))
  }

  hwb(): HWB {
    return new HWB(rgb2hwb(this.data))
  }

  raw(): RAW {
    return new RAW(rgb2name(this.data))
  }

  xyz(): XYZ {
    return new XYZ(rgb2xyz(this.data))
  }
}

/** An index of the palette; an index without an entry shows as white. */
export class ACI extends ColorModel<number> {
  static readonly modelName = ColorModelName.ACI
  readonly data: number

  constructor(index: number | string) {
    super()
    if (!isValidColorIndex(index)) throw new Error(`${index} is not a valid color index, expected 0~256`)
    // Makes a number of a text such as "007", so that the data and the written form are plain: 7.
    this.data = Number(index)
  }

  toString(): string {
    return String(this.data)
  }

  rgb(): RGB {
    // The index 256 passes the check above but has no palette entry.
    return new RGB(aci2rgb(this.data) ?? [255, 255, 255])
  }
}

/** Hexadecimal digits without "#": three or six, followed by one or two for the alpha. */
export class HEX extends ColorModel<string> {
  static readonly modelName = ColorModelName.HEX
  readonly data: string

  constructor(text: string) {
    super()
    // The digits are not checked here; what can't be read shows only on conversion.
    this.data = text.replace(/^#/, '')
  }

  override get alpha(): number {
    const { length } = this.data
    // Eight digits end with two for the alpha, four with one that is doubled: "f008" gives "88",
    // or 136 / 255. Any other length counts as opaque.
    const digits = length === 8 ? this.data.slice(6) : length === 4 ? this.data[3].repeat(2) : 'ff'
    return Number.parseInt(digits, 16) / 255
  }

  toString(): string {
    return `#${this.data}`
  }

  rgb(): RGB {
    return new RGB(hex2rgb(this.data))
  }
}

/** A colour name. */
export class RAW extends ColorModel<string> {
  static readonly modelName = ColorModelName.RAW

  constructor(readonly data: string) {
    super()
    // Names are checked at once, so a word that recognize lets through still fails here if it is
    // no colour.
    if (!isValidColorName(data)) throw new Error(`${data} is not a valid color name`)
  }

  toString(): string {
    return this.data
  }

  rgb(): RGB {
    return new RGB(name2rgb(this.data))
  }
}

export class CMYK extends ChannelModel {
  static readonly modelName = ColorModelName.CMYK

  constructor(data: ChannelData | string) {
    super(data, str2cmyk)
  }

  override get alpha(): number {
    return this.data[4] ?? 1
  }

  toString(): string {
    // An alpha in fifth place is written like another channel.
    return `cmyk(${this.data.join(',')})`
  }

  rgb(): RGB {
    return new RGB(cmyk2rgb(this.data))
  }
}

export class GRAY extends ChannelModel {
  static readonly modelName = ColorModelName.GRAY

  override get alpha(): number {
    return this.data[1] ?? 1
  }

  toString(): string {
    return String(this.data[0])
  }

  rgb(): RGB {
    return new RGB(gray2rgb(this.data))
  }
}

/** "hsl(120, 50%, 25%)" or, with alpha, "hsla(120, 50%, 25%, 1)". */
function hueText(name: string, [hue, second, third, alpha]: ChannelData): string {
  const channels = `${hue}, ${second}%, ${third}%`
  // Any alpha that is present is written, even 1; texts read without an alpha can carry one too.
  return alpha === undefined ? `${name}(${channels})` : `${name}a(${channels}, ${alpha})`
}

export class HSL extends ChannelModel {
  static readonly modelName = ColorModelName.HSL

  constructor(data: ChannelData | string) {
    super(data, str2hsl)
  }

  get color(): ChannelData {
    return this.data
  }

  toString(): string {
    return hueText('hsl', this.data)
  }

  rgb(): RGB {
    return new RGB(hsl2rgb(this.data))
  }

  hcg(): HCG {
    return new HCG(hsl2hcg(this.data))
  }
}

export class HCG extends ChannelModel {
  static readonly modelName = ColorModelName.HCG

  get color(): ChannelData {
    return this.data
  }

  toString(): string {
    return hueText('hcg', this.data)
  }

  rgb(): RGB {
    return new RGB(hcg2rgb(this.data))
  }

  hsl(): HSL {
    return new HSL(hcg2hsl(this.data))
  }

  hsv(): HSV {
    return new HSV(hcg2hsv(this.data))
  }

  hwb(): HWB {
    return new HWB(hcg2hwb(this.data))
  }
}

export class HSV extends ChannelModel {
  static readonly modelName = ColorModelName.HSV

  constructor(data: ChannelData | string) {
    super(data, str2hsv)
  }

  toString(): string {
    // The alpha is cut off first, so the text stays "hsv" with three channels.
    return hueText('hsv', this.data.slice(0, 3))
  }

  rgb(): RGB {
    return new RGB(hsv2rgb(this.data))
  }

  hcg(): HCG {
    return new HCG(hsv2hcg(this.data))
  }
}

export class HWB extends ChannelModel {
  static readonly modelName = ColorModelName.HWB

  constructor(data: ChannelData | string) {
    super(data, str2hwb)
  }

  toString(): string {
    return hueText('hwb', this.data.slice(0, 3))
  }

  rgb(): RGB {
    return new RGB(hwb2rgb(this.data))
  }

  hcg(): HCG {
    return new HCG(hwb2hcg(this.data))
  }
}

export class XYZ extends ChannelModel {
  static readonly modelName = ColorModelName.XYZ

  toString(): string {
    const [x, y, z] = this.data
    return `xyz(${x}, ${y}%, ${z}%)`
  }

  rgb(): RGB {
    return new RGB(xyz2rgb(this.data))
  }
}

// Must stand after the classes, since they can't be used before their declarations have run. A new
// model has to be added to this list, or neither construction by name nor translation will find
// it.
for (const cls of [ACI, CMYK, GRAY, HCG, HEX, HSL, HSV, HWB, RAW, RGB, XYZ]) RegisterModel()(cls)

/**
 * Only own keys count, so "constructor" is no model. The capitals matter as well: "RGB" names a
 * model, "rgb" begins a text.
 */
export const isValidModelName = (name: unknown): name is ColorModelName =>
  typeof name === 'string' && Object.hasOwn(ColorModelName, name)

/**
 * The sets hold method names, hence the lower case. A model is not listed for itself, except RGB,
 * which declares rgb().
 */
export const canTransformColor = (from: ColorModelName, to: ColorModelName): boolean =>
  MODEL_TRANSFORMABLE_MAPPING[from].has(to.toLowerCase())

/** The model in which a colour text is written. */
function recognize(text: string): ColorModelName {
  // Prefixes are compared as written, so capitals are not recognized. This only chooses the class;
  // whether the rest of the text is sound is decided by its constructor.
  if (text.startsWith('#')) return 'HEX'
  if (text.startsWith('rgb')) return 'RGB'
  if (text.startsWith('hsl')) return 'HSL'
  if (text.startsWith('hsb')) return 'HSV'
  if (text.startsWith('hwb')) return 'HWB'
  if (text.startsWith('cmyk')) return 'CMYK'
  // Must come before the test for a word, which digits would pass too. "256" does go on to it and
  // then fails as a name.
  if (/^\d{1,3}$/.test(text) && Number(text) < 256) return 'ACI'
  if (/^\w+$/.test(text)) return 'RAW'
  throw new Error(`No color model reads "${text}"`)
}

/** A colour from the name of its model and the data, or from a text that tells its model itself. */
export function getColorModelInstance(text?: string | null, ...rest: unknown[]): ColorModel {
  // Without a text the remaining argument is taken as RGB channels; without that as well the
  // colour is black.
  if (!text) return new RGB(...(rest as [ChannelData]))
  if (isValidModelName(text)) return new MODEL_CLASS_MAPPING[text](...rest)
  // The text serves twice, to find the model and as the data for it.
  return new MODEL_CLASS_MAPPING[recognize(text)](text, ...rest)
}

/** The colour of a name or of a text such as "rgb(1, 2, 3)"; nothing when the text is neither. */
export function raw2rgb(text: string): Rgb | undefined {
  const named = name2rgb(text)
  // Without a parenthesis only names are tried, so an index or hexadecimal digits are not read
  // here.
  if (named || !text.includes('(')) return named
  try {
    // Takes three channels only, since an RGB colour read from text can have an alpha behind them.
    const [red, green, blue] = getColorModelInstance(text).rgb().data
    return [red, green, blue]
  } catch {
    // Models report a text that they can't read by throwing, which here means just that there is
    // no colour.
    return undefined
  }
}
