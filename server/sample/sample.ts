import { TypeEnum } from '#common/objectTypes.ts'
import type { User } from '../accounts.ts'
import type { Cards } from '../cards.ts'
import type { Drawings, Holder } from '../drawings.ts'
import type { PageLanguage } from '../pageTexts.ts'
import { pause } from '../slices.ts'
import { Pen, type Store } from './pen.ts'

/** A drawing that a new server has to show: what the `drawing.ts` of a folder beside this file exports. */
export interface Sample {
  /** Its picture in the list of drawings is `public/samples/<key>.png`. */
  key: string
  name: string
  /** Its name in that list, and what one finds in it. */
  shown: Record<PageLanguage['key'], readonly [name: string, about: string]>
  /** The one that a new owner sees at first. */
  opensFirst?: boolean
  /** Drawn to be seen with its line weights, as most samples are. */
  hasWeights?: boolean
  /** Its signs and letters are so much larger than on paper, 100 times by default. */
  ratio?: number
  /** The pen knows the layer "0". */
  draw: (pen: Pen, drawingId: string) => void
}

/** The picture of a sample that nobody has changed. */
export const samplePicture = (key: string): string => `samples/${key}.png`

export const sample = (value: Sample): Sample => value

/** The last changed drawing is opened first. */
const inTurn = (samples: readonly Sample[]) =>
  [...samples].sort((a, b) => Number(a.opensFirst ?? 0) - Number(b.opensFirst ?? 0))

export function drawSamples(drawings: Drawings, cards: Cards, owner: User, samples: readonly Sample[]): void {
  for (const one of inTurn(samples)) cards.setSample(drawNew(drawings, owner, one), one.key)
}

/** The same for a colleague who comes in: he tries things in drawings of his own. Others are answered in between. */
export async function drawSamplesFor(
  colleague: User,
  { drawings, cards }: { drawings: Drawings; cards: Cards },
  samples: readonly Sample[],
): Promise<void> {
  for (const one of inTurn(samples)) {
    await pause()
    cards.setSample(drawNew(drawings, colleague, one), one.key)
  }
}

/** A new drawing with what is drawn by a pen. */
export function drawNew(
  drawings: Drawings,
  owner: User,
  { name, hasWeights = true, ratio = 100, draw }: Pick<Sample, 'name' | 'hasWeights' | 'ratio' | 'draw'>,
): Holder {
  const systemVariable = { lwdisplay: hasWeights, drawingRatio: ratio, ltscale: ratio / 100 }
  return drawings.create(owner, { name, systemVariable }, (drawing, zeroLayerId) => {
    const write: Store = (type, attrs) => drawings.addObject(drawing, TypeEnum[type], attrs)
    const pen = new Pen(write, new Map([[`layer 0`, zeroLayerId]]), undefined, ratio)
    draw(pen, drawing.id)
  })
}
