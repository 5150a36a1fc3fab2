import { UserError } from '#common/program/notify.ts'

export interface Recording {
  blob: Blob
  /** Seconds. */
  duration: number
}

/** What the server knows each kind of recording by. */
const extensions: [type: RegExp, extension: string][] = [
  [/webm/, 'webm'],
  [/ogg/, 'ogg'],
  [/mp4|aac|m4a/, 'm4a'],
  [/mpeg|mp3/, 'mp3'],
]
export const voiceFileName = ({ type }: Blob): string =>
  `voice.${extensions.find(([pattern]) => pattern.test(type))?.[1] ?? 'wav'}`

export const durationText = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`

/** Longer ones nobody listens to, and the server takes no file of any size. */
export const LONGEST = 300

/** Records from the microphone until it is stopped. */
export class VoiceRecorder {
  private readonly pieces: Blob[] = []
  private readonly began = performance.now()

  private constructor(
    private readonly stream: MediaStream,
    private readonly recorder: MediaRecorder,
  ) {
    recorder.ondataavailable = ({ data }) => this.pieces.push(data)
    recorder.start()
  }

  static async start(): Promise<VoiceRecorder> {
    if (!navigator.mediaDevices || typeof MediaRecorder === 'undefined') throw new UserError('tips.comment.noRecorder')
    try {
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
      return new VoiceRecorder(stream, new MediaRecorder(stream))
    } catch (error) {
      throw new UserError('tips.comment.noMicrophone', {}, { cause: error })
    }
  }

  get seconds(): number {
    return (performance.now() - this.began) / 1000
  }

  /** The type is that which the browser has recorded. */
  stop(): Promise<Recording> {
    const duration = Math.max(1, Math.round(this.seconds))
    return new Promise((resolve) => {
      this.recorder.onstop = () => {
        const type = this.recorder.mimeType || this.pieces[0]?.type
        resolve({ blob: new Blob(this.pieces, { type }), duration })
      }
      this.recorder.stop()
      this.release()
    })
  }
  /** Forgets what was said. */
  cancel(): void {
    this.recorder.ondataavailable = null
    if (this.recorder.state !== 'inactive') this.recorder.stop()
    this.release()
  }
  private release(): void {
    for (const track of this.stream.getAudioTracks()) track.stop()
  }
}
