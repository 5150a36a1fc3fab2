/*
 * Shows facts about the selected objects in a floating panel that sits on the command line. The
 * place is measured once the panel is mounted, and inRows settles which facts take a whole row.
 */
import { useLayoutEffect, useState } from 'react'
import type { ListEntry } from '#commands/query/list/entries.ts'
import { useText } from '../../kit/context.ts'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { Icon } from '../../kit/fields/Icon.tsx'
import './listPanel.css'
import { inRows } from './rows.ts'

/**
 * In CSS pixels, with `bottom` counted from the lower edge of the window.
 */
interface Place {
  left: number
  width: number
  bottom: number
}

/** It stands on the command line, as wide as this. */
function placeOnCommandLine(): Place {
  const { clientWidth, clientHeight } = document.documentElement
  const box = document.querySelector('.commandLineBox')?.getBoundingClientRect()
  // A command line that is missing or has no width gives no place to stand on, so the panel takes
  // the middle half: in a window 1200 wide, left is 300 and width 600.
  if (!box?.width) return { left: clientWidth / 4, width: clientWidth / 2, bottom: 32 }
  // The box is measured from the top but placed from the bottom. In a window 900 high, a box whose
  // top is at 860 gives 40.
  return { left: box.left, width: box.width, bottom: clientHeight - box.top }
}

/** What the selected objects are. */
export default function ListPanel({ dialog, data = [] }: DialogContentProps<{ data?: ListEntry[] }>) {
  const text = useText()
  const [place, setPlace] = useState<Place>()
  // A layout effect runs before the browser paints, so the panel is not seen first in a wrong
  // place.
  useLayoutEffect(() => {
    setPlace(placeOnCommandLine())
    dialog.emit('showed')
  }, [dialog])
  return (
    <section className="floating-panel list-panel" style={place} aria-label={text('cmd.liList')}>
      <header>
        <span>{text('cmd.liList')}</span>
        <button type="button" aria-label={text('palette.close')} onClick={() => dialog.close()}>
          <Icon name="close" size={16} />
        </button>
      </header>
      <dl className="list-view">
        {inRows(data).map(({ label, value, isSingleLine }, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
          <div key={i} className={isSingleLine ? 'whole' : undefined}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
