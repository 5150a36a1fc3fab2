import { expect, onTestFinished, test, vi } from 'vitest'
import { setNotifier, UserError } from '#common/notify.ts'
import type { CommentRecord, StoredComment } from '#common/protocol/comments.ts'
import { ApiService } from '#database/api/apiService.ts'
import circles from '#database/entities/circle/feature.ts'
import texts from '#database/entities/multiText/feature.ts'
import polylines from '#database/entities/polyline/feature.ts'
import { enclosedArea } from '#geometry/polyline/area.ts'
import { isClosed } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { cloudItems } from './cloudLineUtil.ts'
import type { Comment } from './comments.ts'
import review from './feature.ts'

const square = [
  { x: 0, y: 0 },
  { x: 40, y: 0 },
  { x: 40, y: 40 },
  { x: 0, y: 40 },
]

test('a cloud closes round its track and bulges outwards, whichever way it was drawn', () => {
  for (const track of [square, square.toReversed()]) {
    const items = cloudItems(track, 10)
    expect(items.length).toBe(16)
    expect(isClosed(items)).toBe(true)
    expect(items.every((item) => item.type === 'arc' && Math.abs(item.radius - 6.25) < 1e-9)).toBe(true)
    // 16 caps of a circle of 6.25, each over a chord of 10: r² (a - sin a) / 2 with sin(a/2) = 0.8.
    const angle = 2 * Math.asin(0.8)
    expect(enclosedArea(items)).toBeCloseTo(1600 + 8 * 6.25 ** 2 * (angle - Math.sin(angle)), 6)
  }
  expect(cloudItems([{ x: 3, y: 3 }], 10)).toEqual([])
  // There and back: no arc spans more than its share.
  const folded = cloudItems([square[0], square[1]], 10)
  expect(Math.max(...folded.map((item) => (item.type === 'arc' ? item.radius : 0)))).toBeLessThan(7)
})

const told: string[] = []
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
  told.length = 0
  onTestFinished(setNotifier({ tell: (id) => void told.push(id), ask: async () => undefined }))
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const sent: CommentRecord[] = []
  vi.spyOn(ApiService.instance, 'createComment').mockImplementation((record) => {
    sent.push(record)
    return (answers.shift() ?? stored)(record)
  })
  const editor = new FakeEditor([review, polylines, circles, texts])
  const added: Comment[] = []
  editor.drawing.events.onAddComment.addEventListener((comment) => added.push(comment as Comment))
  return { editor, sent, added }
}
const refuse = async () => {
  throw new UserError('refusal.NO_ROOM')
}

test('a comment stands at its point; one that was refused can be sent again', async () => {
  const { editor, sent, added } = reviewer(refuse)
  await editor.triggerCmd('createComment')
  editor.click(100, 200)
  editor.type('too narrow')
  await vi.waitFor(() => expect(told).toEqual(['refusal.NO_ROOM']))
  expect([added.length, editor.previews.size]).toEqual([0, 1])

  editor.key('Enter')
  await vi.waitFor(() => expect(editor.activeCmd).toBeUndefined())
  expect(added).toMatchObject([{ position: { x: 100, y: 200 }, richContent: ['too narrow'] }])
  expect(sent[0]).toEqual(sent[1])
  expect([editor.batches, editor.previews.size]).toEqual([[], 0])

  const [comment] = sent
  await editor.triggerCmd('createComment', { comment })
  await vi.waitFor(() => expect(added.length).toBe(2))
})
