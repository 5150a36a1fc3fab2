/*
 * Breaks the runs of a text into atoms: single letters, or a `Stack` whose letters must not part.
 * `atomsOf` takes the runs in order; `styleOf` settles size, fonts and slant for a run,
 * `plainLetters` finds a face and a width for each character, and `stackOf` or `script` moves the
 * parts of fractions and scripts up or down. Places set here are relative: in a `Stack` to its
 * start and base line, in scripts only `y` is set.
 */
import { splitLineToggles, symbolReplaceList } from './controlCodes.ts'
import type { RunAttributes, TextRun } from './delta.ts'
import { formatFontFamilyName } from './families.ts'
import type { DbFontStore } from './fontStore.ts'
import { type LayoutOptions, Letter, type RunStyle } from './layoutTypes.ts'

/** From runs to letters that have a width but no place yet. */

/** Parts of a fraction that name no size of their own. */
const STACK_SCALE = 0.7
/**
 * Half the space between the parts of a fraction with a bar, relative to the height of its
 * letters. Parts without a bar get a third of it.
 */
const BAR_GAP = 0.26
const DIAGONAL = Math.tan((55 * Math.PI) / 180)
/** A sign in a circle: the letters in it and the least diameter, relative to the text. */
const CIRCLED_SCALE = 0.7
const CIRCLE = 1.4

/** Letters that stay together on a line, and keep their places towards each other. */
export class Stack {
  readonly kind = 'word'
  constructor(
    readonly letters: Letter[],
    readonly width: number,
  ) {}
}

export type Atom = Letter | Stack

export const lettersOf = (atom: Atom): Letter[] => (atom instanceof Stack ? atom.letters : [atom])

/**
 * `||` lets a size of 0 fall back to that of the text. The run's `height` is left out, so stacks
 * are placed by the size of the letters around them.
 */
const sizeOf = (attributes: RunAttributes, options: LayoutOptions) => attributes.fontSize || options.fontSize

function styleOf(run: TextRun, options: LayoutOptions): RunStyle {
  const attributes = run.attributes ?? {}
  // A run with a font of its own takes nothing from the text's fonts, not even the big font.
  const [font, bigFont] = attributes.font
    ? attributes.font.split(',', 2).map(formatFontFamilyName)
    : [formatFontFamilyName(options.fontFamily), formatFontFamilyName(options.bigFontFileName)]
  const { color } = attributes
  // A `height` replaces the usual reduction of stacked parts: at size 10 a part is 7 high, but 5
  // with a `height` of 0.5. Width factors multiply, while an `oblique` of 0 in the run does
  // override the text's slant.
  return {
    attributes,
    size: sizeOf(attributes, options) * (attributes.height || 1),
    scale: attributes.stackType && !attributes.height ? STACK_SCALE : 1,
    widthFactor: (options.widthFactor || 1) * (attributes.widthFactor || 1),
    oblique: attributes.oblique ?? options.oblique ?? 0,
    color: color && options.getColor ? options.getColor(color) : color,
    opacity: options.opacity,
    fontFamilyList: [font, bigFont].filter(Boolean),
    underline: attributes.underline,
    overline: attributes.overline,
  }
}

function plainLetters(text: string, style: RunStyle, fonts: DbFontStore, inEdit: boolean | undefined): Letter[] {
  const [font = '', bigFont] = style.fontFamilyList
  const faces = fonts.faces.of(font, bigFont)
  // Advances are relative to the letter's height: size 10, scale 0.7 and width factor 0.8 make
  // 5.6, so an advance of 0.5 is 2.8 wide. A placeholder's width is taken as it is.
  const unit = style.size * style.scale * style.widthFactor
  const letters: Letter[] = []
  for (const piece of symbolReplaceList(text, inEdit))
    for (const character of piece.text) {
      const face = faces(character)
      const width = style.attributes.placeholderWidth ?? face.advance * unit
      letters.push(new Letter(style, face, width, piece.key))
    }
  return letters
}

function circledLetter(text: string, style: RunStyle, fonts: DbFontStore): Letter {
  // The inner letters are only measured; what is kept is one blank letter with the text in
  // `circle`. At size 10, inner letters 6 wide need 9.5 and get the least width, 14; if they are
  // 12 wide, the sign is 15.5.
  const inner = plainLetters(text, { ...style, scale: CIRCLED_SCALE }, fonts, false)
  const size = style.size
  const width = Math.max(widthOf(inner) + CIRCLED_SCALE * size * 0.5, CIRCLE * size)
  const letter = new Letter(style, fonts.faces.of('')(' '), width, text)
  letter.circle = text
  return letter
}

const widthOf = (letters: readonly Letter[]) => letters.reduce((sum, letter) => sum + letter.width, 0)

function line(letters: Letter[], x: number, rise: number): void {
  for (const letter of letters) {
    letter.x = x
    letter.y = rise
    x += letter.width
  }
}

/** Two parts of which one stands above the other. `size` is that of the letters around them. */
function stackOf(up: Letter[], down: Letter[], size: number): Stack {
  // One part may be empty, but not both, since height and type are read from the first letter
  // there is.
  const [upWidth, downWidth] = [widthOf(up), widthOf(down)]
  const height = (up[0] ?? down[0]).height
  const { stackType: type, stackPlace } = (up[0] ?? down[0]).run.attributes
  if (type === 'diagonal') {
    // Lifts the upper part until its top is level with the letters around it. At size 10 and
    // height 7 it rises by 3, and the lower part starts 2.94 behind its end.
    const rise = size - height
    const gap = height / DIAGONAL
    line(up, 0, rise)
    line(down, upWidth + gap * 0.6, 0)
    return new Stack([...up, ...down], upWidth + gap * 0.6 + downWidth)
  }
  const width = Math.max(upWidth, downWidth)
  const gap = (type === 'horizontal' ? BAR_GAP : BAR_GAP / 3) * height
  const reach = height + gap
  // The height of the bar. At size 10 and height 7 the gap is 1.82 and the bar is at 5, with base
  // lines at 6.82 and -3.82. For 'bottom' the lower base line comes to 0, for 'top' the upper part
  // ends at `size`.
  const middle = stackPlace === 'bottom' ? reach : stackPlace === 'top' ? size - reach : size / 2
  // A sign right behind a value would look like part of it.
  const lead = stackPlace ? gap * 3 : 0
  const indent = (own: number) => (type === 'horizontal' ? (width - own) / 2 : lead)
  line(up, indent(upWidth), middle + gap)
  line(down, indent(downWidth), middle - gap - height)
  return new Stack([...up, ...down], lead + width)
}

/** Raised and lowered letters without a partner. */
function script(letters: Letter[], stack: 'up' | 'down', size: number): Letter[] {
  // Raised letters of any height end at 1.15 of the size. They stay single atoms, so nothing holds
  // them together as in a `Stack`.
  for (const letter of letters) letter.y = stack === 'up' ? size * 1.15 - letter.height : -0.25 * size
  return letters
}

export function* atomsOf(runs: readonly TextRun[], options: LayoutOptions, fonts: DbFontStore): Generator<Atom> {
  // Counted by index because a fraction uses up two runs.
  for (let i = 0; i < runs.length; i++) {
    const run = runs[i]
    const style = styleOf(run, options)
    const { stack, circle } = style.attributes
    // Comes before the stack check, so a circled run is never paired.
    if (circle) {
      if (run.insert) yield circledLetter(run.insert, style, fonts)
      continue
    }
    if (!stack) {
      if (options.isSingle && run.insert.includes('%%'))
        for (const { text, ...lines } of splitLineToggles(run.insert))
          yield* plainLetters(text, { ...style, ...lines }, fonts, options.inEdit)
      else yield* plainLetters(run.insert, style, fonts, options.inEdit)
      continue
    }
    const size = sizeOf(style.attributes, options)
    const letters = plainLetters(run.insert, style, fonts, options.inEdit)
    const next = runs[i + 1]
    const partner = next?.attributes?.stack
    // Partners must point in opposite directions and have the same type. Either may come first, so
    // the parts are sorted before `stackOf`, and `i++` keeps the second from being yielded again.
    if (partner && partner !== stack && next.attributes?.stackType === style.attributes.stackType && letters.length) {
      const others = plainLetters(next.insert, styleOf(next, options), fonts, options.inEdit)
      i++
      yield stack === 'up' ? stackOf(letters, others, size) : stackOf(others, letters, size)
    } else if (style.attributes.stackType && letters.length)
      yield stack === 'up' ? stackOf(letters, [], size) : stackOf([], letters, size)
    else yield* script(letters, stack, size)
  }
}
