import { Icon } from '../fields/Icon.tsx'

/** Callers name it in several ways: "Warning", "WarningFilled", "warning". */
const signOf = (name: string) => name.replace(/Filled$/, '').toLowerCase()

/** The sign beside a message. */
export function MessageIcon({ name }: { name: string }) {
  const sign = signOf(name)
  return (
    <span className={`message-icon ${sign}`}>
      <Icon name={sign} size={24} />
    </span>
  )
}
