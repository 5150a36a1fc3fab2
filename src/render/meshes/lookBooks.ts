import { colorLightness, colorRgb, packColor, transformColorByBackGround } from '../color.ts'
import { dashShares, MAX_DASHES } from '../lines/dashes.ts'

/** Numbers of colours that are no stored text: shown as they are, or always that of the background. */
const EXACT = 0
const BACKGROUND = 1
/** Set in the number of a colour that highlighting and fading leave alone. */
export const FIXED = 0x80000000

const adapted = (text: string, background: string, light: number): number =>
  packColor(colorRgb(transformColorByBackGround(text, background, light)), 0)

/** Stored colours by number, so that pieces remember theirs and follow a new background. */
export class ColorBook {
  private readonly numbers = new Map<string, number>()
  private readonly texts: string[] = ['', '']
  /** As shown on the present background, without alpha. */
  private shown: number[] = []
  private light = 0
  private background = ''

  constructor(background: string) {
    this.setBackground(background)
  }

  setBackground(color: string): void {
    this.shown = this.shownOn(color)
    this.background = color
    this.light = colorLightness(color)
  }

  /** All colours on another background. */
  shownOn(background: string): number[] {
    if (background === this.background) return this.shown
    const light = colorLightness(background)
    const shown = this.texts.map((text) => adapted(text, background, light))
    shown[BACKGROUND] = packColor(colorRgb(background), 0)
    return shown
  }

  number(color: string, fixed?: boolean): number {
    // What covers things in the colour of the background keeps doing so on another one.
    if (fixed) return (color.toLowerCase() === this.background.toLowerCase() ? BACKGROUND : EXACT) + FIXED
    if (color.startsWith('#')) return EXACT
    const known = this.numbers.get(color)
    if (known !== undefined) return known
    this.numbers.set(color, this.texts.length)
    this.shown.push(adapted(color, this.background, this.light))
    return this.texts.push(color) - 1
  }

  /** The colour of a number, or nothing for one that never changes. */
  ofNumber(number: number, shown: readonly number[] = this.shown): number | undefined {
    const plain = number & ~FIXED
    return plain === EXACT ? undefined : shown[plain]
  }

  bytes(color: string, fixed = false): number {
    if (fixed || color.startsWith('#')) return packColor(colorRgb(color), 0)
    return this.ofNumber(this.number(color)) as number
  }
}

/** Places in a row of gradient colours. */
const RAMP_SIZE = 256

/**
 * Gradient colours by number, each list a row. A highlight takes the place of the first colour, so the row holds the
 * sum of the others and, as alpha, the share of the first.
 */
export class GradientBook {
  private readonly numbers = new Map<string, number>()
  table = new Uint8Array(4 * RAMP_SIZE)
  changed = true

  readonly width = RAMP_SIZE
  get rows(): number {
    return this.table.length / (4 * RAMP_SIZE)
  }

  number(colors: readonly string[]): number {
    const key = colors.join()
    const known = this.numbers.get(key)
    if (known !== undefined) return known
    const number = this.numbers.size
    this.numbers.set(key, number)
    if (number >= this.rows) {
      const larger = new Uint8Array(2 * this.table.length)
      larger.set(this.table)
      this.table = larger
    }
    const channels = colors.map(colorRgb)
    for (let i = 0; i < RAMP_SIZE; i++) {
      const place = (i / (RAMP_SIZE - 1)) * (colors.length - 1)
      const below = Math.min(Math.floor(place), colors.length - 2)
      const share = place - below
      const first = below ? 0 : 1 - share
      const mixed = [0, 1, 2].map(
        (k) => (below ? (1 - share) * channels[below][k] : 0) + share * channels[below + 1][k],
      )
      this.table.set([...mixed.map(Math.round), Math.round(255 * first)], 4 * (RAMP_SIZE * number + i))
    }
    this.changed = true
    return number
  }
}

/** Dash patterns by number. Pattern 0 has no gaps. */
export class DashBook {
  private readonly numbers = new Map<string, number>([['', 0]])
  /** From and to of each dash, as shares of the pattern; behind the last one stands 2. */
  table = new Float32Array(2 * MAX_DASHES).fill(2)
  changed = true

  get rows(): number {
    return this.table.length / (2 * MAX_DASHES)
  }

  /** Pattern and length of one repeat in a word. */
  word(lengths: readonly number[], period: number): number {
    const key = lengths.join()
    let number = this.numbers.get(key)
    if (number === undefined) {
      number = this.numbers.size
      this.numbers.set(key, number)
      if (number >= this.rows) {
        const larger = new Float32Array(2 * this.table.length).fill(2)
        larger.set(this.table)
        this.table = larger
      }
      this.table.set(dashShares(lengths).flat(), 2 * MAX_DASHES * number)
      this.changed = true
    }
    // The length only decides what is too small to see: eight bits behind the point of its logarithm do.
    const size = Math.round((Math.log2(Math.max(period, 1e-30)) + 128) * 256)
    return (number << 16) | (size & 0xffff)
  }
}
