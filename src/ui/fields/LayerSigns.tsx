/*
 * Draws three small buttons for the state of a layer and reports clicks on them through
 * `onAction`. Nothing is changed here: the icons are read from the layer at each render, so the
 * owner has to change it and render again.
 */
import type { MouseEvent } from 'react'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'

/** What a click in the row of a layer means. */
export const ClickAction = { lamp: 0, froze: 1, vpFroze: 2, lock: 3, select: 4, open: 5 } as const
export type ClickAction = (typeof ClickAction)[keyof typeof ClickAction]

interface Props {
  layer: DbLayer
  onAction(action: ClickAction, layer: DbLayer): void
}

/**
 * The first icon of each pair is the usual state. `isUnusual` picks the second, so the lamp has to
 * negate `visible` while the others don't.
 */
const signs = [
  { action: ClickAction.lamp, isUnusual: (layer: DbLayer) => !layer.visible, icons: ['visible', 'hidden'] },
  { action: ClickAction.froze, isUnusual: (layer: DbLayer) => layer.frozen, icons: ['thawed', 'frozen'] },
  { action: ClickAction.lock, isUnusual: (layer: DbLayer) => layer.locked, icons: ['unlocked', 'locked'] },
] as const

/** The row around it neither opens nor chooses anything. */
const keep = (event: MouseEvent) => {
  event.preventDefault()
  event.stopPropagation()
}

/** Whether a layer is on, frozen and locked; a click changes it. */
export function LayerSigns({ layer, onAction }: Props) {
  const text = useText()
  return signs.map(({ action, isUnusual, icons: [usual, unusual] }) => {
    const icon = isUnusual(layer) ? unusual : usual
    return (
      <button
        key={action}
        type="button"
        className={`layer-sign ${icon === usual ? '' : 'unusual'}`}
        title={text(`layer.${icon}`)}
        aria-label={`${layer.name}: ${text(`layer.${icon}`)}`}
        tabIndex={-1}
        onMouseDown={keep}
        onClick={(event) => {
          // The click is an event apart from the mouse press that `keep` stops; unstopped, it
          // would still bubble to the row.
          event.stopPropagation()
          onAction(action, layer)
        }}
      >
        <Icon name={icon} size={16} />
      </button>
    )
  })
}
