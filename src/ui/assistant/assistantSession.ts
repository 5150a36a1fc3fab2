import { EventManager } from '#common/events.ts'

/** Whoever asks, as questions show him. */
export interface AssistantSender {
  id: string
  displayName: string
  avatar?: string
  organization?: string
  /** Of visitors. */
  browserId?: string
}

export interface QuestionRequest {
  module: string
  params: { content: string; model?: string; scope?: string }
}

export interface SubmittedQuestion {
  id: string
  status?: string
  usage?: unknown
  /** Ends the stream. */
  abort?(): void
}

/** Brings questions to an assistant. The page hands it in as `app.assistant`; without one there is no panel. */
export interface AssistantProvider {
  readonly suggestions?: readonly string[]
  readonly sender?: AssistantSender
  readonly model?: string
  readonly scope?: string
  submitQuestion(
    request: QuestionRequest,
    onStream: (content: string, done: boolean) => void,
  ): Promise<SubmittedQuestion>
  cancelQuestion(id: string): unknown
}

declare module '#editor/app/velmoraApp.ts' {
  interface VelmoraApp {
    assistant?: AssistantProvider
  }
}

export const AH_MODULES = [
  { value: 'standard', intlId: 'ahp.module.standard', icon: 'general' },
  { value: 'networking', intlId: 'ahp.module.networking', icon: 'language' },
] as const

export interface Dialogue {
  /** The provider's; when sending failed, the time in seconds. */
  id: string
  /** "streaming", "done", "canceled", "fail", or what the provider reports. */
  status: string
  question: { index: number; content: string; createTime: number }
  answer: string
  usage?: unknown
}

/** Questions and answers of one page, one question at a time. */
export class AssistantSession {
  readonly changed = new EventManager()
  /** A new list after every change. */
  dialogues: readonly Dialogue[] = []
  module: string = AH_MODULES[0].value
  /** The answer that streams in. */
  private current?: Dialogue
  private abort?: () => void

  constructor(private readonly provider: AssistantProvider) {}

  get loading(): boolean {
    return this.current !== undefined
  }

  chooseModule(module: string): void {
    this.module = module
    this.changed.dispatch()
  }

  private change(dialogue: Dialogue, next: Partial<Dialogue>): void {
    Object.assign(dialogue, next)
    this.dialogues = [...this.dialogues]
    this.changed.dispatch()
  }
  private end(dialogue: Dialogue): void {
    if (this.current !== dialogue) return
    this.current = undefined
    this.abort = undefined
  }

  /** Whether it was taken: while an answer comes in, nothing else is asked. */
  async handleEditorSubmit(content: string): Promise<boolean> {
    if (this.loading || !content.trim()) return false
    const question = { index: this.dialogues.length + 1, content, createTime: Date.now() }
    const dialogue: Dialogue = { id: '', status: 'streaming', question, answer: '' }
    this.current = dialogue
    this.dialogues = [...this.dialogues, dialogue]
    this.changed.dispatch()
    const { model, scope } = this.provider
    const params = { content, ...(model && { model }), ...(scope && { scope }) }
    try {
      // Pieces may come before this completes, so they belong to the dialogue from the start.
      const { id, status, usage, abort } = await this.provider.submitQuestion(
        { module: this.module, params },
        (piece, done) => this.handleEditorStreaming(dialogue, piece, done),
      )
      if (dialogue.status === 'canceled') {
        this.provider.cancelQuestion(id)
        abort?.()
      }
      if (this.current === dialogue) this.abort = abort
      this.change(dialogue, { id, usage, ...(dialogue.status === 'streaming' && status && { status }) })
      if (dialogue.status !== 'streaming') this.end(dialogue)
    } catch (error) {
      console.error('The question was not answered', error)
      this.end(dialogue)
      const isOver = dialogue.status === 'canceled'
      this.change(dialogue, { id: String(Math.round(Date.now() / 1000)), ...(!isOver && { status: 'fail' }) })
    }
    this.changed.dispatch()
    return true
  }

  private handleEditorStreaming(dialogue: Dialogue, piece: string, done: boolean): void {
    if (dialogue.status !== 'streaming') return
    if (done) this.end(dialogue)
    this.change(dialogue, done ? { status: 'done' } : { answer: dialogue.answer + piece })
  }

  handleEditorCancel(): void {
    const dialogue = this.current
    if (dialogue?.status !== 'streaming') return
    // One that has no name yet is cancelled as soon as it has.
    if (dialogue.id) this.provider.cancelQuestion(dialogue.id)
    this.abort?.()
    this.end(dialogue)
    this.change(dialogue, { status: 'canceled' })
  }
}
