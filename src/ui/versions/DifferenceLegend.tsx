/*
 * Pairs a patch of colour with a text for both sides of a comparison; the caller supplies the
 * texts, while the colours come from `differenceColors`.
 */
import { differenceColors } from '#editor/app/difference.ts'
import './differenceLegend.css'

/** What the colours of a comparison mean. */
export function DifferenceLegend(texts: Record<keyof typeof differenceColors, string>) {
  return (
    <dl className="difference-legend">
      {(['shown', 'other'] as const).map((side) => (
        <div key={side}>
          <dt style={{ background: differenceColors[side] }} />
          <dd>{texts[side]}</dd>
        </div>
      ))}
    </dl>
  )
}
