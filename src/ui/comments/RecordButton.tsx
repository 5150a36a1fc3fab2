/*
 * Turns one button into a start and stop switch for a voice recorder. The recorder sits in a ref,
 * while the elapsed seconds in state double as the sign that a recording runs: undefined means
 * idle, 0 already means recording. A timer refreshes them and stops the recording at the longest
 * length. A finished recording goes to onRecorded.
 */
import { useEffect, useRef, useState } from 'react'
import { tell, UserError } from '#common/program/notify.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { durationText, LONGEST, type Recording, VoiceRecorder } from './voice.ts'

/** Begins a recording, and ends it. What isn't finished when it disappears is forgotten. */
export function RecordButton({ onRecorded }: { onRecorded(recording: Recording): void }) {
  const text = useText()
  const recorder = useRef<VoiceRecorder>(undefined)
  const isGone = useRef(false)
  const [seconds, setSeconds] = useState<number>()
  const isRecording = seconds !== undefined

  useEffect(() => {
    // Set again here because React may run the cleanup and then the effect once more on the same
    // component, as Strict Mode does.
    isGone.current = false
    return () => {
      isGone.current = true
      recorder.current?.cancel()
      recorder.current = undefined
    }
  }, [])

  const stop = async () => {
    const running = recorder.current
    // Taken out before the wait, so a click and the timer stopping together deliver the recording
    // once.
    recorder.current = undefined
    setSeconds(undefined)
    if (running) onRecorded(await running.stop())
  }
  // The timer outlives many renders; through this ref it reaches the newest stop, and with it the
  // newest onRecorded.
  const latestStop = useRef(stop)
  latestStop.current = stop
  useEffect(() => {
    if (!isRecording) return
    const timer = setInterval(() => {
      const { seconds = 0 } = recorder.current ?? {}
      if (seconds >= LONGEST) void latestStop.current()
      else setSeconds(seconds)
    }, 250)
    return () => clearInterval(timer)
  }, [isRecording])

  const start = async () => {
    try {
      const started = await VoiceRecorder.start()
      // Starting is asynchronous, so the button may have gone meanwhile. The cleanup found no
      // recorder then, and it has to be cancelled here.
      if (isGone.current) {
        started.cancel()
        return
      }
      recorder.current = started
      setSeconds(0)
    } catch (error) {
      console.warn('Nothing could be recorded', error)
      if (error instanceof UserError) tell(error.messageId, error.values, 'warning')
    }
  }

  const label = text(isRecording ? 'comment.stopRecording' : 'comment.record')
  return (
    <button
      type="button"
      className={isRecording ? 'tool comment-recording' : 'tool'}
      aria-label={label}
      title={label}
      onClick={() => void (isRecording ? stop() : start())}
    >
      <Icon name="commentVoice" size={16} />
      {isRecording && <span role="timer">{durationText(seconds)}</span>}
    </button>
  )
}
