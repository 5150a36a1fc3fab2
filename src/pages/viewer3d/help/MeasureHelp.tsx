/*
 * Lists the measuring tools with icon, name and explanation, followed by paragraphs about the
 * results. The tools come from measureTools, and each id leads to both of its texts.
 */
import { useText } from '#ui/kit/context.ts'
import { measureTools } from '../measureTools.ts'
import './help.css'

/**
 * Endings of text identifiers, in the order of the paragraphs: "snap" shows help.snap. A new name
 * needs a text to go with it.
 */
const RESULTS = ['snap', 'windows', 'units', 'rows', 'moved']

/** Tells how one measures. It opens beside the model. */
export default function MeasureHelp() {
  const text = useText()
  return (
    <main className="viewer-help">
      <h1>{text('help.title')}</h1>
      <h2>{text('help.functions')}</h2>
      <dl>
        {measureTools.map(([id, icon]) => (
          <div key={id}>
            <dt>
              <svg className="viewer-icon" viewBox="0 0 24 24" aria-hidden>
                <path d={icon} />
              </svg>
              {text(`dialog['${id}']`)}
            </dt>
            <dd>{text(`help.${id}`)}</dd>
          </div>
        ))}
      </dl>
      <h2>{text('help.results')}</h2>
      {RESULTS.map((name) => (
        <p key={name}>{text(`help.${name}`)}</p>
      ))}
    </main>
  )
}
