import type { Alignment, RunAttributes } from './delta.ts'
import type { LetterFace } from './faces.ts'
import type { FontGlyph, TextFont } from './font.ts'

export const VerticalMode = { bottom: 1, middle: 2, top: 3 } as const
export type VerticalMode = (typeof VerticalMode)[keyof typeof VerticalMode]
export type VerticalDirection = 'top' | 'middle' | 'bottom'

export const directionOf = (mode: number | undefined): VerticalDirection =>
  mode === VerticalMode.top ? 'top' : mode === VerticalMode.middle ? 'middle' : 'bottom'

export interface LayoutOptions {
  fontSize: number
  fontFamily?: string
  bigFontFileName?: string
  /** 0 for texts that don't wrap. */
  width?: number
  /** Of the columns of vertical texts. 0 for columns of any height. */
  height?: number
  widthFactor?: number
  lineSpacingFactor?: number
  lineSpacingStyle?: 'kAtLeast' | 'kExactly'
  alignment?: Alignment
  verticalDirection?: VerticalDirection
  /** Radians. */
  oblique?: number
  opacity?: number
  dx?: string
  dy?: string
  /** Texts of one line stand on their base line. */
  isSingle?: boolean
  /** From top to bottom. */
  vertical?: boolean
  inEdit?: boolean
  firstFaceLeftGap?: number
  /** Cuts words that are wider than the text. */
  forceSliceLine?: boolean
  getColor?(color: string): string
  [key: string]: unknown
}

/** What the letters of a run have in common. */
export interface RunStyle {
  attributes: RunAttributes
  /** The size that the content asks for. */
  size: number
  /** Parts of fractions are smaller. */
  scale: number
  widthFactor: number
  oblique: number
  color?: string
  opacity?: number
  fontFamilyList: string[]
  underline?: boolean
  overline?: boolean
}

const ITALIC = Math.tan(Math.PI / 12)

/** A letter in its place. Coordinates are those of the unturned text: its position is the origin, y points up. */
export class Letter {
  x = 0
  /** Of the base line. */
  y = 0
  /** Of a letter in a circle: all that stands in it. */
  circle?: string
  rotate?: number

  constructor(
    readonly run: RunStyle,
    readonly face: LetterFace,
    public width: number,
    /** The code for which the letter stands. */
    readonly placeholderChar?: string,
  ) {}

  get kind() {
    return this.face.kind
  }
  get character(): string {
    return this.face.character
  }
  get originSize(): number {
    return this.run.size
  }
  get scaleSize(): number {
    return this.run.scale
  }
  get height(): number {
    return this.run.size * this.run.scale
  }
  /** Of the font, whose capital letters are lower than it. */
  get fontSize(): number {
    return this.height * this.face.em
  }
  get font(): TextFont | undefined {
    return this.face.font
  }
  get glyph(): FontGlyph | undefined {
    return this.placeholderWidth === undefined ? this.face.glyph : undefined
  }
  get placeholderWidth(): number | undefined {
    return this.circle === undefined ? this.run.attributes.placeholderWidth : this.width
  }
  get renderMode(): 'line' | 'outline' {
    return this.face.isLine ? 'line' : 'outline'
  }
  get overstepBaselineOffset(): number {
    return this.glyph ? this.face.bottom * this.height : 0
  }
  /** Chinese letters fill their frame, which begins below the base line. */
  get glyphBottom(): number {
    return this.face.isWide ? this.overstepBaselineOffset : 0
  }
  get scaleX(): number {
    return this.run.widthFactor
  }
  get scaleY(): number {
    return 1
  }
  get oblique(): number {
    return this.run.oblique
  }
  get slant(): number {
    return Math.tan(this.run.oblique) + (this.italic ? ITALIC : 0)
  }
  get italic(): boolean {
    return this.run.attributes.italic === true
  }
  get bold(): boolean {
    return this.run.attributes.bold === true
  }
  get color(): string | undefined {
    return this.run.color
  }
  get opacity(): number | undefined {
    return this.run.opacity
  }
  get alignment(): Alignment | undefined {
    return this.run.attributes.alignment
  }
  get stack(): RunAttributes['stack'] {
    return this.run.attributes.stack
  }
  get underline(): boolean {
    return this.run.underline === true
  }
  get lineSpacing(): number | undefined {
    return this.run.attributes.lineSpacing
  }
  get lineSpacingType(): RunAttributes['lineSpacingType'] {
    return this.run.attributes.lineSpacingType
  }
  get fontFamilyList(): string[] {
    return this.run.fontFamilyList
  }
}

export interface TextRow {
  letters: Letter[]
  x: number
  /** The lowest base line of its letters. */
  y: number
  width: number
  height: number
  fontSize: number
  /** How far the letters reach below the base line, never positive. */
  overstepBaselineDistance: number
}
