import { type ReactNode, useId, useState } from 'react'
import { usePage } from '../context.ts'
import { DraggablePanel, type DraggablePanelProps } from './DraggablePanel.tsx'
import './floatPanel.css'

const WIDTH = 400

export interface FloatPanelItem {
  key: string
  name: string
  content: ReactNode
}

interface Props extends Pick<DraggablePanelProps, 'dialog' | 'title'> {
  items: readonly FloatPanelItem[]
  /** Its key; else the first one is open. */
  first?: string
}

/** Stands at the left of the drawing and is as high as this: a column of entries, and beside it what the chosen one has. */
export function FloatPanel({ dialog, title, items, first = items[0]?.key }: Props) {
  const id = useId()
  const host = usePage().app.getCanvasOwner()?.getBoundingClientRect()
  const [chosen, setChosen] = useState(first)
  return (
    <DraggablePanel
      dialog={dialog}
      title={title}
      left={host?.left}
      top={host?.top}
      width={Math.min(WIDTH, innerWidth - (host?.left ?? 0))}
      height={host?.height}
    >
      <div className="float-panel">
        <div role="tablist" aria-orientation="vertical">
          {items.map(({ key, name }) => (
            <button
              key={key}
              type="button"
              role="tab"
              aria-selected={key === chosen}
              aria-controls={id}
              onClick={() => setChosen(key)}
            >
              {name}
            </button>
          ))}
        </div>
        <div id={id} role="tabpanel">
          {items.find(({ key }) => key === chosen)?.content}
        </div>
      </div>
    </DraggablePanel>
  )
}
