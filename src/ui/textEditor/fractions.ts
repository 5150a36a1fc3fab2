import type { RunAttributes, TextRun } from '#database/entities/text/delta.ts'

export interface Fraction {
  up: string
  down: string
  /** Without a bar when it has none. */
  stackType?: RunAttributes['stackType']
}

const bars: Readonly<Record<string, RunAttributes['stackType']>> = { '/': 'horizontal', '#': 'diagonal' }

/** What letters would become: "1/2" and "+1^-2" say how they are parted. */
export function fractionOf(letters: string): Fraction {
  const [, up, sign, down] = /^([^/#^]*)([/#^])([^/#^]*)$/.exec(letters) ?? []
  return sign ? { up, down, stackType: bars[sign] } : { up: letters, down: '', stackType: 'horizontal' }
}

/** Both parts, in the look of the letters around them. */
export function fractionRuns({ up, down, stackType }: Fraction, height: number, around?: RunAttributes): TextRun[] {
  const kind: RunAttributes = stackType ? { stackType } : { block: true, height }
  const part = (insert: string, stack: 'up' | 'down') => ({ insert, attributes: { ...around, ...kind, stack } })
  return [part(up, 'up'), part(down, 'down')]
}
