/**
 * Computes typed arithmetic with a recursive descent reader instead of running the text as code.
 * The text is first cut into numbers and strings, then one Reader moves through these tokens and
 * calculates on the way. Names reach Math only through the sets below, and whatever can't be read
 * is thrown and ends as NaN.
 */
const functions = new Set(
  `abs sign floor ceil trunc round sqrt cbrt pow exp expm1 log log10 log2 log1p sin cos tan asin acos atan atan2
  sinh cosh tanh asinh acosh atanh hypot max min random fround clz32 imul`.split(/\s+/),
)
const constants = new Set('E LN10 LN2 LOG10E LOG2E PI SQRT1_2 SQRT2'.split(' '))
const anyNumberOfArguments = new Set(['hypot', 'max', 'min'])

/**
 * Sticky, so a sign that fits nowhere gives no match instead of being skipped.
 */
const token = /\s*(?:((?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)|([a-z]\w*)|(\*\*|[-+*/%(),]))/iy

type Token = number | string

function tokenize(text: string): Token[] {
  // Without this "1--2" would be read as 1 - (-2); with a space between the signs it still is.
  if (/\+\+|--/.test(text)) throw new SyntaxError(text)
  // Blanks at the end would leave the loop looking for one more token.
  const source = text.trimEnd()
  const tokens: Token[] = []
  // The pattern is shared and keeps the end position of the previous text.
  token.lastIndex = 0
  while (token.lastIndex < source.length) {
    const match = token.exec(source)
    if (!match) throw new SyntaxError(text)
    tokens.push(match[1] === undefined ? (match[2] ?? match[3]) : Number(match[1]))
  }
  return tokens
}

/** Evaluates while it reads: each method takes one level of precedence off the front of the tokens. */
class Reader {
  private position = 0

  constructor(private readonly tokens: Token[]) {}

  whole(): number {
    const value = this.sum()
    // Tokens left over, as in "2 3", make the whole text unreadable.
    if (this.position < this.tokens.length) this.fail()
    return value
  }

  private fail(): never {
    throw new SyntaxError(`Unexpected ${this.tokens[this.position] ?? 'end'}`)
  }

  private take(...wanted: string[]): string | undefined {
    const next = this.tokens[this.position]
    if (typeof next !== 'string' || !wanted.includes(next)) return undefined
    this.position++
    return next
  }

  private sum(): number {
    let value = this.product()
    // The loop groups from the left: 10-4-3 is 6-3 = 3.
    for (let sign = this.take('+', '-'); sign; sign = this.take('+', '-')) {
      const next = this.product()
      value = sign === '+' ? value + next : value - next
    }
    return value
  }

  private product(): number {
    let value = this.signed()
    for (let sign = this.take('*', '/', '%'); sign; sign = this.take('*', '/', '%')) {
      const next = this.signed()
      value = sign === '*' ? value * next : sign === '/' ? value / next : value % next
    }
    return value
  }

  /** "-2 ** 2" is refused, since readers disagree on what it means. */
  private signed(): number {
    const sign = this.take('+', '-')
    if (!sign) return this.power()
    const next = this.tokens[this.position]
    // Reads an operand rather than a power, so that a following "**" is still there to be refused.
    const value = next === '+' || next === '-' ? this.signed() : this.operand()
    if (this.take('**')) this.fail()
    return sign === '-' ? -value : value
  }

  private power(): number {
    const base = this.operand()
    // The exponent is read first and may have a sign: 2**3**2 is 2**9 = 512, and 2**-1 is 0.5.
    return this.take('**') ? base ** this.signed() : base
  }

  private operand(): number {
    const next = this.tokens[this.position++]
    if (typeof next === 'number') return next
    if (next === '(') {
      const value = this.sum()
      if (!this.take(')')) this.fail()
      return value
    }
    if (next !== undefined && functions.has(next)) return this.call(next)
    // Constants may be typed in any case, function names only as Math spells them.
    const constant = next?.toUpperCase()
    if (constant === undefined || !constants.has(constant)) this.fail()
    return Math[constant as 'PI']
  }

  private call(name: string): number {
    if (!this.take('(')) this.fail()
    const values: number[] = []
    if (!this.take(')')) {
      do values.push(this.sum())
      while (this.take(','))
      if (!this.take(')')) this.fail()
    }
    const fn = Math[name as 'max']
    // The length of a Math function is its number of declared parameters, so "pow(2)" is refused
    // while "max(1,2,3)" passes.
    if (values.length !== fn.length && !anyNumberOfArguments.has(name)) this.fail()
    return fn(...values)
  }
}

/** The value of a typed calculation such as "2*350+12", NaN when it can't be read. */
export function ExpressionResult(expression: string): number {
  try {
    // Division by zero is no reading error: "1/0" gives Infinity.
    return new Reader(tokenize(expression)).whole()
  } catch {
    return Number.NaN
  }
}
