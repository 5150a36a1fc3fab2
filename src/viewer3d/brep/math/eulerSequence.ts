/** In which order three angles turn; capital letters name the axes, which are fixed for "Extrinsic" ones. */
const ORDERS = ['XYZ', 'XZY', 'YZX', 'YXZ', 'ZXY', 'ZYX', 'XYX', 'XZX', 'YZY', 'YXY', 'ZYZ', 'ZXZ'] as const

type Order = (typeof ORDERS)[number]
export type EulerSequence = 'EulerAngles' | 'YawPitchRoll' | `${'Extrinsic' | 'Intrinsic'}_${Order}`

const NAMES: EulerSequence[] = [
  'EulerAngles',
  'YawPitchRoll',
  ...ORDERS.flatMap((order) => [`Extrinsic_${order}`, `Intrinsic_${order}`] as const),
]

export const EulerSequence = Object.fromEntries(NAMES.map((name) => [name, name])) as { [K in EulerSequence]: K }

/** The three axes of a sequence by their numbers, 1 to 3, and how its angles count. */
export class EulerSequence_Parameters {
  readonly j: number
  readonly k: number

  constructor(
    readonly i: number,
    /** The axes run against the order X, Y, Z, X. */
    readonly isOdd: boolean,
    /** The last turn is about the first axis again. */
    readonly isTwoAxes: boolean,
    readonly isExtrinsic: boolean,
  ) {
    const [next, afterNext] = [1 + (i % 3), 1 + ((i + 1) % 3)]
    this.j = isOdd ? afterNext : next
    this.k = isOdd ? next : afterNext
  }
}

export function translateEulerSequence(sequence: EulerSequence): EulerSequence_Parameters {
  if (sequence === 'EulerAngles') return translateEulerSequence('Intrinsic_ZXZ')
  if (sequence === 'YawPitchRoll') return translateEulerSequence('Intrinsic_ZYX')
  const [kind, letters] = sequence.split('_')
  const isExtrinsic = kind === 'Extrinsic'
  const axes = [...letters].map((letter) => 'XYZ'.indexOf(letter) + 1)
  // Turns about moving axes are those about fixed ones, taken from the last to the first.
  const [a, b, c] = isExtrinsic ? axes : axes.reverse()
  return new EulerSequence_Parameters(a, b !== 1 + (a % 3), c === a, isExtrinsic)
}
