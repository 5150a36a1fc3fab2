/** The colour that is being chosen beside the one that was there. Both are "#rrggbb". */
export function ColorCompareBlock({ color, oldColor }: { color: string; oldColor: string }) {
  return (
    <span className="color-compare" aria-hidden="true">
      <i style={{ background: color }} />
      <i style={{ background: oldColor }} />
    </span>
  )
}
