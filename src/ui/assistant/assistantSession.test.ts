/*
 * Checks how a session goes through streaming, cancelling and failing, and how answer lines become
 * blocks. `newProvider` stands in for the assistant and hands its callbacks out, so a test decides
 * when pieces arrive and when the submission resolves or rejects. This makes orders testable that
 * depend on timing, such as a piece that comes before the id.
 */
import { expect, test, vi } from 'vitest'
import { AssistantSession, type SubmittedQuestion } from './assistantSession.ts'
import { convertMakeDown } from './markdown.ts'

/** An assistant that answers when the test wants it to. */
function newProvider() {
  // These are set once `submitQuestion` is called, so the returned functions work only after a
  // question was submitted.
  let answer!: (submitted: SubmittedQuestion) => void
  let refuse!: (error: Error) => void
  let stream!: (content: string, done: boolean) => void
  const cancelQuestion = vi.fn()
  const submitQuestion = vi.fn((_request: unknown, onStream: typeof stream) => {
    stream = onStream
    return new Promise<SubmittedQuestion>((resolve, reject) => {
      answer = resolve
      refuse = reject
    })
  })
  return {
    provider: { submitQuestion, cancelQuestion },
    stream: (content: string, done = false) => stream(content, done),
    answer: (submitted: SubmittedQuestion) => answer(submitted),
    refuse: () => refuse(new Error('4200')),
  }
}

test('an answer streams in, also before the question has a name; meanwhile nothing else is asked', async () => {
  const { provider, stream, answer } = newProvider()
  const session = new AssistantSession(provider)
  const asked = session.handleEditorSubmit('Why?')
  // No wait is needed: `handleEditorSubmit` reaches the provider before its first `await`, so
  // `stream` is set already.
  stream('Beca')
  expect(await session.handleEditorSubmit('And?')).toBe(false)
  answer({ id: '7', status: 'streaming' })
  await asked
  stream('use')
  stream('', true)
  expect(session.dialogues).toMatchObject([{ id: '7', status: 'done', answer: 'Because', question: { index: 1 } }])
  expect(session.loading).toBe(false)
  session.handleEditorCancel()
  expect(provider.cancelQuestion).not.toHaveBeenCalled()
})

test('a question is cancelled even before it has a name', async () => {
  const { provider, stream, answer } = newProvider()
  const session = new AssistantSession(provider)
  const asked = session.handleEditorSubmit('Why?')
  // The id is still '' here, so the provider can't be told until `answer` brings '7'.
  session.handleEditorCancel()
  const abort = vi.fn()
  answer({ id: '7', abort })
  await asked
  stream('late')
  expect(provider.cancelQuestion.mock.calls).toEqual([['7']])
  expect(abort).toHaveBeenCalled()
  expect(session.dialogues).toMatchObject([{ status: 'canceled', answer: '' }])
})

test('a question that failed stays in the list', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const { provider, refuse } = newProvider()
  const session = new AssistantSession(provider)
  const asked = session.handleEditorSubmit('Why?')
  refuse()
  await asked
  // No id came from the provider, so the session uses the time in seconds.
  expect(session.dialogues).toMatchObject([{ id: expect.stringMatching(/^\d+$/), status: 'fail' }])
  expect(session.loading).toBe(false)
})

test('answers have headings, rules and bold beginnings', () => {
  // Only bold at the start of a line is split off, so the later '**x**' stays as it is, and ' ---
  // ' is trimmed before it counts as a rule.
  expect(convertMakeDown('# A\n- # B\n## C\n --- \n**bold** <b>rest</b> **x**')).toEqual([
    { kind: 'h1', text: 'A' },
    { kind: 'h1', text: 'B' },
    { kind: 'h2', text: 'C' },
    { kind: 'hr', text: '' },
    { kind: 'p', bold: 'bold', text: ' <b>rest</b> **x**' },
  ])
})
