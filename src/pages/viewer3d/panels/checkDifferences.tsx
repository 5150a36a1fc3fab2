import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { Differences } from '#viewer3d/tools/compare/checkDifferencesJig.ts'
import { useJigAttr } from '../context.ts'
import './information.css'

export default function CheckDifferencesPanel() {
  const text = useText()
  const [{ left = [], right = [], leftName, rightName, all, active }, update] = useJigAttr<Partial<Differences>>(
    JIGID.CHECKDIEFFRENCES,
  )
  return (
    <div className="tool-panel">
      {all && text(all === 'same' ? 'compare.allSame' : 'compare.allDifferent')}
      <div className="compare-parts">
        {[
          { name: leftName, parts: left },
          { name: rightName, parts: right },
        ].map(({ name, parts }, side) => (
          <section key={side ? 'right' : 'left'} aria-label={name}>
            <strong>{name}</strong>
            {all !== 'different' && (
              <ul>
                {parts.map(({ id, name }) => (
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
