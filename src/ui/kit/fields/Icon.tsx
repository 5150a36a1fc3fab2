import { usePage } from '../context.ts'

interface Props {
  /** Among the icons of the features. */
  name?: string
  size?: 16 | 20 | 24
}

/** One path in the colour of the text. An unknown name leaves its room free. */
export function Icon({ name = '', size = 20 }: Props) {
  const path = usePage().app.registries.icons.get(name)
  return (
    <svg
      className="icon"
      viewBox="0 0 24 24"
      width={size}
      height={size}
      strokeWidth={size === 16 ? 1.75 : 1.5}
      aria-hidden="true"
    >
      <path d={path} />
    </svg>
  )
}
