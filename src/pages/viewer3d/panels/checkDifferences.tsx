/*
 * Lists the parts of two compared models side by side and marks the active one in both lists. The
 * lists come from the jig; a click sends the part's id back, and the mark follows from the jig's
 * answer. Only the number of drawn rows is kept here.
 */
import { type UIEvent, useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { Differences } from '#viewer3d/tools/compare/checkDifferencesJig.ts'
import { useJigAttr } from '../context.ts'
import './information.css'

/** Rows that are there at once; more come when one scrolls to their end. */
const ROWS = 60
/** Pixels before the end. */
const NEAR = 120

export default function CheckDifferencesPanel() {
  const text = useText()
  const [{ left = [], right = [], leftName, rightName, all, active }, update] = useJigAttr<Partial<Differences>>(
    JIGID.CHECKDIEFFRENCES,
    'updateMeshDataMap',
  )
  const [rows, setRows] = useState(ROWS)
  const scrolled = ({ currentTarget: list }: UIEvent<HTMLElement>) => {
    // With a scrollHeight of 1000 the end begins at 880: scrollTop 500 and clientHeight 400 make
    // 900, so more rows are due.
    const isAtEnd = list.scrollTop + list.clientHeight > list.scrollHeight - NEAR
    // Both lists share one count, so the longer decides. With 100 and 70 parts, 60 rows grow to
    // 120 and then stay.
    if (isAtEnd && rows < Math.max(left.length, right.length)) setRows(rows + ROWS)
  }
  return (
    <div className="tool-panel">
      {all && text(all === 'same' ? 'compare.allSame' : 'compare.allDifferent')}
      <div className="compare-parts" onScroll={scrolled}>
        {[
          { name: leftName, parts: left },
          { name: rightName, parts: right },
        ].map(({ name, parts }, side) => (
          <section key={side ? 'right' : 'left'} aria-label={name}>
            <strong>{name}</strong>
            {all !== 'different' && (
              <ul>
                {parts.slice(0, rows).map(({ id, name }) => (
                  <li key={id}>
                    <button type="button" aria-pressed={id === active} onClick={() => update({ active: id })}>
                      {name}
                    </button>
                  </li>
                ))}
              </ul>
            )}
          </section>
        ))}
      </div>
    </div>
  )
}
