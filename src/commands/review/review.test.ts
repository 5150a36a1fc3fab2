/*
 * Runs the comment commands in a fake editor against a server that is mocked at `createComment`. A
 * test queues the server's answers, drives a command with clicks, keys and strokes, and then
 * compares three things: the records that were sent, the comments that reached the drawing, and
 * the previews left on screen. Sending is asynchronous, so the tests wait for a visible result
 * before they go on. The messages to the user gather in `told`, which the tests share and
 * `reviewer` empties.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { setNotifier, UserError } from '#common/program/notify.ts'
import type { CommentItem, CommentRecord, StoredComment } from '#common/protocol/comments.ts'
import { ApiService } from '#database/api/apiService.ts'
import circles from '#database/entities/circle/feature.ts'
import texts from '#database/entities/multiText/feature.ts'
import polylines from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { enclosedArea } from '#geometry/polyline/area.ts'
import { isClosed } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { cloudItems } from './cloudLineUtil.ts'
import { type Comment, commentRecord } from './comments.ts'
import review from './feature.ts'

const square = [
  { x: 0, y: 0 },
  { x: 40, y: 0 },
  { x: 40, y: 40 },
  { x: 0, y: 40 },
]

// The track is 160 long, so chords of 10 make 16 arcs. Reversing it must change neither their
// number nor the side to which they bulge.
test('a cloud closes round its track and bulges outwards, whichever way it was drawn', () => {
  for (const track of [square, square.toReversed()]) {
    const items = cloudItems(track, 10)
    expect(items.length).toBe(16)
    expect(isClosed(items)).toBe(true)
    expect(items.every((item) => item.type === 'arc' && Math.abs(item.radius - 6.25) < 1e-9)).toBe(true)
    // 16 caps of a circle of 6.25, each over a chord of 10: r² (a - sin a) / 2 with sin(a/2) = 0.8.
    const angle = 2 * Math.asin(0.8)
    // 1600 is the square of 40 by 40, and half of the 16 caps gives the factor 8. Arcs that bulged
    // inwards would take the caps away instead of adding them.
    expect(enclosedArea(items)).toBeCloseTo(1600 + 8 * 6.25 ** 2 * (angle - Math.sin(angle)), 6)
  }
  // A single point has no length to divide into arcs.
  expect(cloudItems([{ x: 3, y: 3 }], 10)).toEqual([])
  // There and back: no arc spans more than its share.
  const folded = cloudItems([square[0], square[1]], 10)
  expect(Math.max(...folded.map((item) => (item.type === 'arc' ? item.radius : 0)))).toBeLessThan(7)
})

const told: string[] = []
/**
 * Accepts a comment by echoing its record with the fields that a stored one has in addition.
 */
const stored = async (record: CommentRecord): Promise<StoredComment> => ({
  ...record,
  id: '1',
  createTime: '',
  read: true,
  resolved: false,
  replies: [],
})

/** A server that answers each comment in turn, and the comments that reached the drawing. */
function reviewer(...answers: ((record: CommentRecord) => Promise<StoredComment>)[]) {
  // Emptied in place, because the notifier and the tests hold on to this same array.
  told.length = 0
  // The function that `setNotifier` returns runs when the test finishes, so this notifier doesn't
  // outlast it.
  onTestFinished(setNotifier({ tell: (id) => void told.push(id), ask: async () => undefined }))
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const sent: CommentRecord[] = []
  // Answers are used up in order; once none is left, the server accepts. `reviewer(refuse)`
  // therefore refuses the first comment and takes the second.
  vi.spyOn(ApiService.instance, 'createComment').mockImplementation((record) => {
    sent.push(record)
    return (answers.shift() ?? stored)(record)
  })
  const editor = new FakeEditor([review, polylines, circles, texts])
  const added: Comment[] = []
  editor.drawing.events.onAddComment.addEventListener((comment) => added.push(comment as Comment))
  return { editor, sent, added }
}
/**
 * A `UserError` carries the id of a message, which is what the tests later find in `told`.
 */
const refuse = async () => {
  throw new UserError('refusal.NO_ROOM')
}

// The refusal must lose nothing: the command keeps running with its preview, and Enter alone sends
// an equal record again.
test('a comment stands at its point; one that was refused can be sent again', async () => {
  const { editor, sent, added } = reviewer(refuse)
  await editor.triggerCmd('createComment')
  editor.click(100, 200)
  editor.type('too narrow')
  await vi.waitFor(() => expect(told).toEqual(['refusal.NO_ROOM']))
  // Nothing was added, and the preview of the comment is still there.
  expect([added.length, editor.previews.size]).toEqual([0, 1])

  editor.key('Enter')
  await vi.waitFor(() => expect(editor.activeCmd).toBeUndefined())
  expect(added).toMatchObject([{ position: { x: 100, y: 200 }, richContent: ['too narrow'] }])
  expect(sent[0]).toEqual(sent[1])
  expect([editor.batches, editor.previews.size]).toEqual([[], 0])

  // Given a finished record, the command asks for neither point nor text, so no click or key
  // follows.
  const [comment] = sent
  await editor.triggerCmd('createComment', { comment })
  await vi.waitFor(() => expect(added.length).toBe(2))
})

/** Presses, drags through the points and lets go. */
function draw(editor: FakeEditor, ...points: [x: number, y: number][]) {
  // The pointer returns to the first point after the press. That is a move of no length, so a call
  // with a single point is a touch without a stroke.
  const [first] = points
  editor.move(...first)
  editor.press(...first)
  for (const point of points) editor.move(...point)
  editor.release(...(points.at(-1) as [number, number]))
}

// The two line weights serve different pieces: 5 is the width of the strokes drawn by hand, 20 the
// font size of the texts.
test('clouds, strokes and texts are one comment; it stays while the server refuses it', async () => {
  const { editor, sent, added } = reviewer(refuse)
  const shown: unknown[] = []
  editor.drawing.events.onChangePreviewComment.addEventListener((change) => shown.push((change as any).operate))
  await editor.triggerCmd('PadAnnotationsCmd', { subType: 'drawCloudLine', color: '#00FF00', lineWeights: [5, 20] })
  // A touch that goes nowhere is no piece.
  draw(editor, [500, 500])
  draw(editor, [100, 100], [300, 100], [300, 300], [100, 300])
  // The letters switch the tool within the running command: F to strokes by hand, T to texts. The
  // pieces drawn before stay.
  editor.type('F')
  draw(editor, [400, 400], [450, 400], [450, 450])
  editor.type('T')
  editor.click(600, 600)
  // What has been typed is taken by a click elsewhere, where the next text begins.
  editor.inputViewController.type('move this wall')
  editor.click(700, 700)
  // Ends the empty text begun at (700, 700) without making a piece of it. The command goes on, so
  // sending takes another Enter.
  editor.key('Enter')
  // Circles are left out of the count, so it covers the previews of the three pieces, the text
  // included.
  const strokes = () => [...editor.previews].filter(({ typeName }) => typeName !== 'circle').length
  expect(strokes()).toBe(3)
  editor.activeCmd.undo()
  expect(strokes()).toBe(2)
  editor.activeCmd.redo()
  // Three pieces and no fourth: neither the touch at (500, 500) nor the empty text has been
  // recorded.
  expect(shown).toEqual(['CREATE', 'CREATE', 'CREATE', 'UNDO', 'REDO'])

  editor.key('Enter')
  await vi.waitFor(() => expect(told).toEqual(['refusal.NO_ROOM']))
  // After the refusal all three pieces are still shown and the jig still runs, so the next Enter
  // can send them again.
  expect([strokes(), added.length, editor.activeCmd.jig.isRunning]).toEqual([3, 0, true])
  editor.key('Enter')
  await vi.waitFor(() => expect(editor.activeCmd).toBeUndefined())
  const [{ richContent, position }] = added as any[]
  // The comment stands at the start of its first piece, the cloud.
  expect(position).toEqual({ x: 100, y: 100 })
  expect(richContent.map(({ type }: { type: string }) => type)).toEqual(['drawCloudLine', 'HandDrawCmd', 'textComment'])
  // Three points make two segments, both with the width of 5.
  expect(richContent[1].line).toMatchObject({ color: '#00FF00', dataArray: [{ startWidth: 5 }, { startWidth: 5 }] })
  expect(richContent[2].text).toEqual({
    content: 'move this wall',
    pos: { x: 600, y: 600 },
    color: '#00FF00',
    fontSize: 20,
  })
  expect([sent.length, editor.previews.size, editor.batches]).toEqual([2, 0, []])
})

// The eraser touches the first stroke halfway, at (150, 100), and takes it whole. The second lies
// 200 lower or higher and stays, so it alone is stored and gives the comment its position.
test('an eraser takes whole strokes; a stored drawing by hand begins the next one', async () => {
  const { editor, added } = reviewer()
  await editor.triggerCmd('HandDrawCmd', { color: '#ff0000' })
  draw(editor, [100, 100], [200, 100])
  draw(editor, [100, 300], [200, 300], [300, 300])
  editor.type('E')
  draw(editor, [150, 100])
  const { activeCmd } = editor
  editor.key('Enter')
  // The next round has a jig of its own, so a different one shows that the first drawing has been
  // stored.
  await vi.waitFor(() => expect(editor.activeCmd?.jig).not.toBe(activeCmd.jig))
  expect(added).toMatchObject([
    {
      position: { x: 100, y: 300 },
      richContent: [
        {
          type: 'handDraw',
          disable: false,
          info: ['#ff0000', { x: 100, y: 300 }, { x: 200, y: 300 }, { x: 200, y: 300 }, { x: 300, y: 300 }],
        },
      ],
    },
  ])
  // Nothing drawn, nothing sent, and no third round.
  editor.key('Enter')
  // An empty round ends the command at once, without a request, so there is nothing to wait for.
  expect([added.length, editor.activeCmd]).toEqual([1, undefined])

  await editor.triggerCmd('HandDrawCmd', { subType: 'leadDimension' })
  draw(editor, [100, 100], [200, 200])
  // Fingers send it with a button, before the text has been confirmed.
  editor.inputViewController.type('too low')
  // Confirming by button must also take the text that is still in the input, or the comment would
  // lack "too low".
  editor.activeCmd.jig.operate('confirm')
  await vi.waitFor(() => expect(added.length).toBe(2))
  expect(added[1].richContent).toMatchObject([{ type: 'handDraw', disable: true }, 'too low'])
})

// The panel is played by `showModal`, which notes what it was asked, and by `answer`, which
// dispatches the event of an accepted comment.
test('a panel writes beside a leader, and composes parts of a comment that are undone only when it is closed', async () => {
  const { editor, added } = reviewer()
  const { events } = editor.drawing
  const asked: unknown[] = []
  const showModal = (inputs: object) => {
    const { point, cmdName } = inputs as { point?: Point; cmdName?: string }
    // Calls without a point don't ask for a comment and are passed over.
    if (point) asked.push({ point, cmdName })
  }
  editor.externalUI = ['HandDrawCmd', 'PadAnnotationsCmd'].map((cmd) => ({ cmd, externalUI: { showModal } }))
  const answer = (at: Point | undefined, ...items: CommentItem[]) =>
    events.acceptComment.dispatch({ data: { ...commentRecord(editor.drawing, at, items), title: 'Lintel' } })

  await editor.triggerCmd('HandDrawCmd', { subType: 'leadDimension' })
  // `splice` empties the list, so that the later check sees just the question about the voice. The
  // leader ends at (200, 200), and its landing leads on to x = 250.
  draw(editor, [100, 100], [200, 200])
  // The landing is 50 pixels long.
  expect(asked.splice(0)).toEqual([{ point: { x: 250, y: 200 } }])
  // The panel gives no position here; the comment must still stand at the start of the leader,
  // (100, 100).
  answer(undefined, 'too low', { type: '@', id: '7' })
  await vi.waitFor(() => expect(added.length).toBe(1))
  expect(added[0]).toMatchObject({ title: 'Lintel', position: { x: 100, y: 100 } })
  expect(added[0].richContent).toMatchObject([{ type: 'handDraw', disable: true }, 'too low', { type: '@', id: '7' }])

  await editor.triggerCmd('PadAnnotationsCmd', { subType: 'voice' })
  const { activeCmd } = editor
  const pieces = () => activeCmd.jig.createData.map(({ type }: { type: string }) => type)
  const at = { x: 300, y: 300 }
  editor.click(at.x, at.y)
  expect(asked).toEqual([{ point: at, cmdName: 'voice' }])
  answer(at, { type: 'voice', url: 'a', duration: 2 })
  // Opens the panel for a second piece. While it is open, undo must leave the first one alone;
  // after the cancel the same call removes it.
  editor.click(400, 400)
  activeCmd.undo()
  expect(pieces()).toEqual(['voice'])
  events.cancelComment.dispatch()
  activeCmd.undo()
  expect(pieces()).toEqual([])
  activeCmd.redo()
  // Read after the redo, as the panel names a piece by this index. A deletion without an index
  // must not remove anything.
  const [{ index }] = activeCmd.jig.createData
  events.deleteComment.dispatch({ data: {} })
  expect(pieces()).toEqual(['voice'])
  events.deleteComment.dispatch({ data: { index } })
  expect(pieces()).toEqual([])
})
