import { type ComponentType, createContext, lazy, type MouseEvent, Suspense, useContext, useMemo } from 'react'
import { type BarItem, getBooleanResult } from '#common/program/bars.ts'
import { useText } from '../kit/context.ts'
import { ErrorBoundary } from '../kit/ErrorBoundary.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { useBars, useBarValue } from './barState.ts'

export interface BarButtonProps {
  item: BarItem
  onPress(item: BarItem): void
  /** With its name below or beside the icon. */
  isNamed?: boolean
  iconSize?: 16 | 20 | 24
}

/** What the hint beside a tool reads: see `ToolHints`. */
export const hintOf = ({ intlId, action }: BarItem) => ({
  'data-hint': intlId,
  'data-cmd': typeof action === 'object' ? action.cmd : action,
})

/** A click on a tool leaves the keyboard with the drawing. */
export const keepKeyboard = { onMouseDown: (event: MouseEvent) => event.preventDefault() }

export function BarButton({ item, onPress, isNamed, iconSize = 20 }: BarButtonProps) {
  const text = useText()
  const isOn = useBarValue((bars) => bars.isOn(item))
  const isDisabled = useBarValue((bars) => bars.isDisabled(item))
  const name = text(item.intlId ?? '')
  return (
    <button
      type="button"
      className={`tool${isOn ? ' on' : ''}${isNamed ? ' named' : ''}`}
      aria-label={name}
      aria-pressed={isOn}
      aria-disabled={isDisabled}
      {...hintOf(item)}
      {...keepKeyboard}
      onClick={() => !isDisabled && onPress(item)}
    >
      <Icon name={item.icon} size={iconSize} />
      {isNamed && <span>{name}</span>}
    </button>
  )
}

export interface BarComponentProps {
  disabled?: boolean
}

/** Components that belong to the frame itself and are there at once. */
export const OwnComponents = createContext<Readonly<Record<string, ComponentType<BarComponentProps>>>>({})

/** A component that is placed by its name; until somebody registers it, its place takes no room. */
export function BarComponentHost({ item }: { item: BarItem }) {
  const own = useContext(OwnComponents)[item.component ?? '']
  const loader = useBars().app.registries.barComponents.get(item.component ?? '')
  const Component = useMemo(
    () => own ?? (loader && lazy(loader as () => Promise<{ default: ComponentType<BarComponentProps> }>)),
    [own, loader],
  )
  const disabled = useBarValue(() => getBooleanResult(item.disabled) === true)
  if (!Component) return null
  return (
    <div
      className={`bar-component${disabled ? ' disabled' : ''}`}
      style={{ width: item.width }}
      inert={disabled}
      {...hintOf(item)}
    >
      <ErrorBoundary title="" retry="" fallback={<div />}>
        <Suspense>
          <Component disabled={disabled} />
        </Suspense>
      </ErrorBoundary>
    </div>
  )
}
