/*
 * Plays one voice through a hidden audio element, with a button that shows the time. The element's
 * own events drive the state, so the icon also follows a pause that didn't come from the button.
 */
import { useRef, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { durationText } from './voice.ts'

/** Plays what somebody has said. */
export function VoicePlayer({ address, duration = 0 }: { address?: string; duration?: number }) {
  const text = useText()
  const audio = useRef<HTMLAudioElement>(null)
  const [isPlaying, setPlaying] = useState(false)
  // Seconds played. A voice of 12 seconds shows 12 at rest, 5 when paused at 5, and 12 again once
  // it has ended.
  const [at, setAt] = useState(0)

  const toggle = () => {
    const element = audio.current
    if (!element) return
    if (isPlaying) element.pause()
    else
      element.play().catch((error) => {
        console.warn('A voice could not be played', error)
        tell('tips.comment.notPlayed', {}, 'warning')
      })
  }
  return (
    <span className="comment-voice">
      <button type="button" aria-label={text(isPlaying ? 'comment.pause' : 'comment.play')} onClick={toggle}>
        <Icon name={isPlaying ? 'commentPause' : 'commentPlay'} size={16} />
        <span>{durationText(isPlaying || at ? at : duration)}</span>
      </button>
      <audio
        ref={audio}
        src={address}
        preload="none"
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onTimeUpdate={({ currentTarget }) => setAt(currentTarget.currentTime)}
        onEnded={() => {
          setPlaying(false)
          // Back at 0 the label shows the whole duration again instead of the final position.
          setAt(0)
        }}
      />
    </span>
  )
}
