import { useEffect, useRef, useState } from 'react'
import { Icon } from '../kit/fields/Icon.tsx'
import './libraries.css'

interface Props {
  /** Draws the picture; nothing when there is nothing to see. */
  draw(): string | undefined
  label?: string
}

/** A picture that is drawn when it is first looked at: most of a long list never is. */
export function Picture({ draw, label = '' }: Props) {
  const frame = useRef<HTMLSpanElement>(null)
  const latest = useRef(draw)
  latest.current = draw
  const [source, setSource] = useState<string>()

  useEffect(() => {
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return
      observer.disconnect()
      setSource(latest.current() ?? '')
    })
    if (frame.current) observer.observe(frame.current)
    return () => observer.disconnect()
  }, [])
  return (
    <span ref={frame} className="symbol-picture">
      {source ? <img src={source} alt={label} draggable={false} /> : source === '' && <Icon name="symbol" size={24} />}
    </span>
  )
}
