/** Reads what stands beside a dimension line: nominal value, deviations, a second unit, remarks in brackets. */

export const TOLERANCE_TYPE = {
  none: 'none',
  symmetrical: 'symmetrical',
  deviation: 'deviation',
  limits: 'limits',
  /** A class such as H7. */
  fit: 'fit',
} as const
export type TOLERANCE_TYPE = keyof typeof TOLERANCE_TYPE

/**
 * The deviations are signed and relative to basic, and both may lie on one side of it, as in "25
 * +0.2/+0.1". The style is the fit class, null for other kinds.
 */
export interface Reading {
  basic: number
  upper: number
  lower: number
  style: string | null
  toleranceType: TOLERANCE_TYPE
}

/**
 * Primary is what stands before square brackets, alternate what stands inside them. Both share one
 * tolerance type.
 */
export interface DimensionTextValue {
  toleranceType: TOLERANCE_TYPE
  primary: number
  primaryUpper: number
  primaryLower: number
  primaryStyle: string | null
  alternate: number
  alternateUpper: number
  alternateLower: number
  alternateStyle: string | null
  originalText: string
}

export interface SplitText {
  text: string
  bracketsText: string | null
  specifyMeaningText: string | null
}

export interface AnalysedText {
  textValue: DimensionTextValue
  bracketsValue: DimensionTextValue | null
  specifyMeaningValue: DimensionTextValue | null
}

/**
 * It has no global flag, so exec keeps no position between calls; splitDimensionText makes a
 * global copy to remove every pair.
 */
const BRACKETS = /[(（](.*?)[)）]/
/** What a size is before it was machined or coated. The long words come first. */
const MEANINGS = /毛胚尺寸|毛坯尺寸|镀前尺寸|抛光尺寸|毛胚|毛坯|镀前|抛光/
/**
 * The separator must touch the digits: "4x R5" loses "4x ", while "5 - 8" is left whole as a
 * range.
 */
const COUNT = /^\d+[-Xx×*]\s*(?=\S)/
const SIGNS = /[°⌀∅]/g
/**
 * It is a source string to be built into larger patterns. Its groups capture nothing, so the group
 * numbers of those patterns stay as they are.
 */
const UNSIGNED = String.raw`(?:\.\d+|\d+(?:\.\d*)?)`

/** Decimal fractions as they are written, without what computing adds to them. */
export const tidy = (value: number): number => Number(value.toPrecision(12))

// ----- splitting -----

function meaningIn(text: string): string | null {
  const pieces = text.split(MEANINGS)
  // Exactly one marker is needed: none gives one piece and two give three, and both end as null.
  // The remark stops at the end of its line.
  return pieces.length === 2 ? pieces[1].split('\n', 1)[0].trim() : null
}

export function splitDimensionText(text = ''): SplitText {
  // Brackets may run over a line end, so they are looked for in the joined text. Remarks outside
  // them are read from the original, where the line end still bounds them.
  const flat = text.replace(/[\r\n]/g, '')
  const bracketsText = BRACKETS.exec(flat)?.[1].trim() || null
  const inBrackets = bracketsText ? meaningIn(bracketsText) : null
  // The first pair of brackets is kept, but all pairs leave the text. A remark in the first pair
  // wins; in "10(A)(毛坯12)" it is found in the whole text as "12)" and cut to "12".
  return {
    text: flat.replace(new RegExp(BRACKETS, 'g'), '').trim(),
    bracketsText,
    specifyMeaningText:
      (inBrackets ??
        meaningIn(text)
          ?.replace(/[)）].*$/, '')
          .trim()) ||
      null,
  }
}

/** How many there are of it, and whether it is a radius or a diameter: "4-R" of "4-R5". */
export const getPrefix = (text: string): string =>
  /^\d+[-Xx×*][\sR⌀]*/.exec(text)?.[0].trimEnd() ?? /^[R⌀]/.exec(text)?.[0] ?? ''

// ----- numbers -----

const isNumber = (text: string) => new RegExp(`^\\s*${UNSIGNED}\\s*$`).test(text)

/** The numbers of a text with their signs. A hyphen between two of them is no sign. */
export function getNumberFromStr(text: string): string[] | undefined {
  const pieces = text.split('-')
  // "25 -0.1" also ends here, as "25" and "0.1" without the sign. It is readUnit that tells it
  // from a range.
  if (pieces.length === 2 && pieces.every(isNumber)) return pieces.map((piece) => piece.trim())
  const count = text.match(new RegExp(UNSIGNED, 'g'))?.length
  const ranges = text.match(new RegExp(`${UNSIGNED}\\s*-\\s*${UNSIGNED}`, 'g'))?.length
  // With a sign before the size, as in "⌀5-8", the hyphen is blanked to give 5 and 8. "10 + 0.1
  // -0.2" has three numbers, so its minus stays.
  const plain = count === 2 && ranges === 1 ? text.replace('-', ' ') : text
  return plain.match(new RegExp(`[+-]?\\s*${UNSIGNED}`, 'g'))?.map((number) => number.replace(/\s/g, ''))
}

/** "3 1/2" as 3.5. What a stack of two limits holds is larger above. */
const withoutFractions = (text: string): string =>
  text.replace(/(?<![\d.+-])(?:(\d+)\s+)?(\d+)\/(\d+)(?![\d.])/g, (whole, units = '0', over, under) =>
    Number(over) < Number(under) ? String(tidy(Number(units) + Number(over) / Number(under))) : whole,
  )

/** Angles are measured in parts of a degree. */
const withoutMinutes = (text: string): string =>
  text.replace(/(\d+)°\s*(\d+)['′](?:\s*(\d+(?:\.\d+)?)["″])?/g, (_, degrees, minutes, seconds = '0') =>
    String(tidy(Number(degrees) + Number(minutes) / 60 + Number(seconds) / 3600)),
  )

/**
 * The lookahead refuses a class that runs on, so "8x1.25" is not read as 8 with a class x1.
 */
const FIT = new RegExp(`^(${UNSIGNED})\\s*([A-Za-z]{1,2}\\d{1,2}(?:\\s*/\\s*[A-Za-z]{1,2}\\d{1,2})?)(?![\\w.])`)

/** One size with its tolerance; nothing is a size without one. */
export function readUnit(text?: string | null): Reading {
  const none: Reading = { basic: 0, upper: 0, lower: 0, style: null, toleranceType: 'none' }
  // A comma between digits is a decimal sign and has to go first, as the number patterns know only
  // the point.
  const plain = withoutFractions((text ?? '').trim().replace(/(\d),(?=\d)/g, '$1.'))
  const fit = FIT.exec(plain)
  // Fits are taken out before numbers are collected, or the 7 and 6 of "20H7/g6" would count as
  // numbers. The class is kept as style and the deviations stay 0.
  if (fit) return { ...none, basic: Number(fit[1]), style: fit[2].replace(/\s/g, ''), toleranceType: 'fit' }
  const [before, after] = plain.split('±')
  if (after !== undefined) {
    const upper = Math.abs(Number(getNumberFromStr(after)?.[0] ?? 0))
    const basic = Number(getNumberFromStr(before)?.[0] ?? 0)
    return { ...none, basic, upper, lower: -upper, toleranceType: 'symmetrical' }
  }
  const numbers = getNumberFromStr(plain) ?? []
  if (!numbers.length) return none
  const isSigned = (number: string) => /^[+-]/.test(number)
  // "+0.021/0" has no nominal size, so 0 is put in front. A single signed number such as "-5"
  // remains the size itself.
  const deviationOnly = numbers.length > 1 && isSigned(numbers[0])
  const [basic, ...deviations] = (deviationOnly ? ['0', ...numbers] : numbers).map(Number)
  const signed = numbers.slice(deviationOnly ? 0 : 1)
  if (signed.some(isSigned)) {
    // A missing second deviation is 0, and the larger one becomes the upper, in whatever order
    // they are written.
    const pair = [deviations[0], deviations[1] ?? 0]
    return { ...none, basic, upper: Math.max(...pair), lower: Math.min(...pair), toleranceType: 'deviation' }
  }
  if (numbers.length === 2 && /^\D*[\d.]+\s*[-/]\s*[\d.]+\D*$/.test(plain)) {
    // For "25 -0.1" the smaller number comes second after a hyphen, so it becomes the lower
    // deviation. "5 - 8" rises, and gives 5 + 1.5 = 6.5 with ±1.5.
    const [low, high] = [Math.min(basic, deviations[0]), Math.max(basic, deviations[0])]
    // "25 -0.1" takes a little off, "5-8" is from 5 to 8.
    if (plain.includes('-') && low < basic) return { ...none, basic, lower: -low, toleranceType: 'deviation' }
    const half = tidy((high - low) / 2)
    return { ...none, basic: tidy(low + half), upper: half, lower: -half, toleranceType: 'limits' }
  }
  // Further unsigned numbers are dropped: "M8x1.25" is 8.
  return { ...none, basic }
}

// ----- analysing -----

const withoutSigns = (text: string): string =>
  withoutMinutes(text.replace(COUNT, '')).replace(SIGNS, '').trim().replace(/^R/, '').trim()

/**
 * Remarks hold one unit, so the alternate fields stay 0. Null and empty texts give null.
 */
export function analysisBracketsSpecifyText(text: string | null): DimensionTextValue | null {
  if (!text) return null
  const { basic, upper, lower, style, toleranceType } = readUnit(withoutSigns(text))
  return {
    toleranceType,
    primary: basic,
    primaryUpper: upper,
    primaryLower: lower,
    primaryStyle: style,
    alternate: 0,
    alternateUpper: 0,
    alternateLower: 0,
    alternateStyle: null,
    originalText: text,
  }
}

export function analysisDimensionTextValue(split: SplitText): AnalysedText | null {
  const { text, bracketsText, specifyMeaningText } = split
  if (!text) return null
  const size = withoutSigns(text)
  const [open, close] = [size.indexOf('['), size.lastIndexOf(']')]
  const isDouble = open >= 0 && close > open
  const primary = readUnit((isDouble ? size.slice(0, open) : size).split('\n', 1)[0])
  // Without square brackets this is the zero reading. Its type counts only if the primary has
  // none, so "25[0.98±0.01]" is symmetrical.
  const alternate = readUnit(isDouble ? size.slice(open + 1, close) : undefined)
  return {
    textValue: {
      toleranceType: primary.toleranceType === 'none' ? alternate.toleranceType : primary.toleranceType,
      primary: primary.basic,
      primaryUpper: primary.upper,
      primaryLower: primary.lower,
      primaryStyle: primary.style,
      alternate: alternate.basic,
      alternateUpper: alternate.upper,
      alternateLower: alternate.lower,
      alternateStyle: alternate.style,
      originalText: text,
    },
    bracketsValue: analysisBracketsSpecifyText(bracketsText),
    specifyMeaningValue: analysisBracketsSpecifyText(specifyMeaningText),
  }
}
