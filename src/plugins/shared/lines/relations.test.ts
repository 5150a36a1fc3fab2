/*
 * Checks, through real commits on a fake editor, how lines divide and join and how devices find,
 * follow and lose them. Small test classes stand in for pipes and their fittings, so that the
 * rules of the two base classes show without any drawing of their own. A test lays tracks and puts
 * devices in separate steps, changes something in a further step, and then reads the drawing back
 * by place, because dividing and joining may leave other entities than those first laid. Links
 * aren't set by hand: the commit has to find them.
 */
import { beforeEach, expect, test } from 'vitest'
import breaking from '#commands/modify/break/feature.ts'
import { feature } from '#common/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { Axis, End } from '../joints/axis.ts'
import { DbBaseConnectionLineEntity, type LineParams } from './connectionLine.ts'
import type { ConnectionLine } from './contacts.ts'
import { DbBaseDevice, lineRefs } from './device.ts'

const p = (x: number, y: number): Point => ({ x, y })

interface TrackProps extends LineParams {
  start: Point
  end: Point
  level: number
}

class DbTrack extends DbBaseConnectionLineEntity<TrackProps> {
  static override readonly typeName = 'testTrack'
  static override readonly defaultProps = { level: 0, connectIds: [] }

  protected curveOf({ start, end }: TrackProps): Axis {
    return new GeoLine(start, end)
  }
  /**
   * Undoes `curveOf`: the ends come from the axis, while level and whatever else is in `props`
   * pass to the piece unchanged.
   */
  protected alongCurve(props: TrackProps, { start, end }: Axis): TrackProps {
    return { ...props, start, end }
  }
  /**
   * `connectIds` is left out, so a device that is hung on a track doesn't count as a change that
   * neighbours see.
   */
  readonly jointKeys = ['start', 'end', 'level']
  override canBreakWithOtherLineModel(other: ConnectionLine): boolean {
    return (other as DbTrack).customedProps.level === this.customedProps.level
  }
  /**
   * True whatever the level, so for a label any track that runs on in line counts as the next
   * piece of the run.
   */
  override isAlike(_end: End, _other: ConnectionLine): boolean {
    return true
  }
  /**
   * Makes tracks watch each other. As `recordsBeside` isn't overridden, the stored content is
   * still what is drawn, and the tests look at the redrawing alone.
   */
  override showsBeside(other: DbEntity): boolean {
    return other instanceof DbTrack
  }
}

/** A signal stands beside its track and goes with it, a buffer parts it and stays, a post only stands. */
class DbSignal extends DbBaseDevice<{ trackId: string }> {
  /**
   * Widened to `string`, since a subclass gives another name, which the literal type of a readonly
   * static would refuse.
   */
  static override readonly typeName: string = 'testSignal'
  /**
   * Without "[]" the field holds a single id, so `setLines` keeps the first line and drops further
   * ones.
   */
  static override readonly lineField = 'trackId'
  static override readonly refs = lineRefs('trackId')
  override isLikePillar(): boolean {
    return false
  }
  /**
   * Wide enough that a signal at y 60 can belong to a track at y 0 or, 90 away, to one at y 150.
   */
  override get reach(): number {
    return 100
  }
}
class DbBuffer extends DbBaseDevice<{ lineIds: string[] }> {
  static override readonly typeName: string = 'testBuffer'
  static override readonly refs = lineRefs('lineIds[]')
  /**
   * Says that it parts lines of some kind; which ones, `partsLine` decides by level. Its reach
   * stays at `JOINT`, so it has to stand right on a track.
   */
  override get isParting(): boolean {
    return true
  }
  override partsLine(track: ConnectionLine): boolean {
    return (track as DbTrack).customedProps.level < 5
  }
}
/** Tells something of its track. */
class DbSign extends DbSignal {
  static override readonly typeName = 'testSign'
  override get isLabel(): boolean {
    return true
  }
}
/** Parts its track, and goes with it. */
class DbGate extends DbBuffer {
  static override readonly typeName = 'testGate'
  override isLikePillar(): boolean {
    return false
  }
}

let editor: FakeEditor
// A new editor for each test, so neither entities, undo steps nor event listeners carry over.
beforeEach(() => {
  const kinds = feature({ customClasses: [DbTrack, DbSignal, DbSign, DbBuffer, DbGate] })
  editor = new FakeEditor([core, line, block, kinds, breaking])
})

/**
 * One call is one commit, and so one step for `commitUndo`. What a test puts into the same call is
 * judged together, not one after the other.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
const lay = (...spans: [x1: number, y1: number, x2: number, y2: number, level?: number][]) =>
  step((transaction) => {
    for (const [x1, y1, x2, y2, level = 0] of spans)
      transaction.newEntity('testTrack', { customedProps: { start: p(x1, y1), end: p(x2, y2), level } })
  })
/**
 * Gives a position and no line, so that any link found later was made by the commit.
 */
const put = (typeName: string, ...places: Point[]) =>
  step((transaction) => {
    for (const position of places) transaction.newEntity(typeName, { position })
  })
/**
 * Compares the exact type name: signs are not among the signals, though their class extends that
 * of signals.
 */
const all = <T extends DbEntity>(typeName: string) =>
  editor.drawing.entities().filter((entity): entity is T => entity.typeName === typeName)
const tracks = () => all<DbTrack>('testTrack')
/**
 * Sorted by the start, y before x, so that the expected lists don't hang on the order of entities.
 * Tracks with the same start keep the order of the drawing.
 */
const spans = () =>
  tracks()
    .map(({ axis: { start, end } }) => [start.x, start.y, end.x, end.y])
    .sort((a, b) => a[1] - b[1] || a[0] - b[0])
/**
 * Leaves out tracks that end at the point, so a place at a joint finds neither piece. Ask for a
 * place inside the wanted piece.
 */
const trackAt = (x: number, y: number) =>
  tracks().find(({ axis }) => axis.isPtOn(p(x, y)) && !axis.getEndPoints().some((end) => samePoint(end, p(x, y))))
/** Both sides have to say the same. */
function hostOf(signal: DbSignal): DbTrack | undefined {
  // A signal without a track must not be listed by any either: then `listing` has to be empty.
  const host = editor.drawing.getObject(signal.customedProps.trackId) as DbTrack | undefined
  const listing = tracks().filter((track) => track.customedProps.connectIds.includes(signal.selId))
  expect(listing).toEqual(host ? [host] : [])
  return host
}

test('lines of one level divide each other, others pass; what divided them leaves them whole', async () => {
  // They cross at (500, 0) on different levels, so both stay whole.
  await lay([0, 0, 1000, 0], [500, -500, 500, 500, 1])
  expect(spans()).toHaveLength(2)
  await lay([300, 0, 300, 400])
  expect(spans()).toEqual([
    [500, -500, 500, 500],
    [0, 0, 300, 0],
    [300, 0, 300, 400],
    [300, 0, 1000, 0],
  ])
  // The one at x 500 is upright too, hence the test for 300.
  const branch = tracks().find(({ axis }) => axis.start.x === axis.end.x && axis.start.x === 300) as DbTrack
  // At another level it parts nothing any more.
  await step((transaction) => {
    branch.write({ level: 2 })
    transaction.updateEntity(branch)
  })
  expect(spans()).toContainEqual([0, 0, 1000, 0])
  // Takes back the change of level together with the joining that it caused, as both belong to one
  // commit.
  await editor.commitUndo()
  expect(spans()).toHaveLength(4)
})

test('slanted lines that only pass by hinder nobody from dividing a line', async () => {
  // The twelve run along y = -x - i, so at x 500 they are at y -500 or lower, over 350 away from
  // the new joint. Their boxes, from about x -900 to 2000 and y -2000 to 900, all contain it, so a
  // search by boxes alone finds them there.
  await lay([0, 0, 1000, 0])
  await lay(
    ...Array.from(
      { length: 12 },
      (_, i) => [-900 - i, 900, 2000, -2000 - i, 1] as [number, number, number, number, number],
    ),
  )
  await lay([500, 0, 500, 400])
  expect(tracks().filter(({ customedProps }) => customedProps.level === 0)).toHaveLength(3)
})

test('devices stay with the piece on which they stand, and die only without one', async () => {
  await lay([0, 0, 1000, 0], [0, 150, 1000, 150])
  await put('testSignal', p(200, 60), p(800, 60))
  const [near, far] = all<DbSignal>('testSignal')
  await lay([500, 0, 500, -400])
  // Both stand 60 from the lower track and 90 from the upper one, so the nearer wins; the branch
  // at x 500 then gives them different pieces.
  expect([hostOf(near), hostOf(far)]).toEqual([trackAt(200, 0), trackAt(800, 0)])
  await step((transaction) => transaction.destroyEntity(trackAt(800, 0)))
  // It stands beside another track too, and belongs to that one now.
  expect(hostOf(far)).toBe(trackAt(800, 150))
  // Now no track is within its reach of 100, and being no pillar it goes with its last one. The
  // other signal still has the left piece.
  await step((transaction) => transaction.destroyEntity(trackAt(800, 150)))
  expect(all('testSignal')).toEqual([near])
  await editor.commitUndo()
  expect(all('testSignal')).toHaveLength(2)
  expect(hostOf(far)).toBe(trackAt(800, 150))
})

test('a label belongs to the piece beside which it stands, keeps it wherever it is put, and goes with it', async () => {
  await lay([0, 0, 1000, 0], [0, 150, 1000, 150])
  await put('testSign', p(600, 60))
  await put('testSignal', p(600, 60))
  const [sign] = all<DbSign>('testSign')
  await lay([300, 0, 300, -400])
  const hosts = () => [sign, ...all<DbSignal>('testSignal')].map(hostOf)
  expect(hosts()).toEqual([trackAt(600, 0), trackAt(600, 0)])
  // Far aside, and nearer to another one.
  await step((transaction) => {
    sign.translate(p(0, 5000))
    transaction.updateEntity(sign)
  })
  expect(hostOf(sign)).toBe(trackAt(600, 0))
  const branch = trackAt(300, -200)
  // Without the branch the two pieces are one again, and the sign has to name whichever entity is
  // left.
  await step((transaction) => transaction.destroyEntity(branch))
  expect(hostOf(sign)).toBe(trackAt(600, 0))
  // Beyond the end of its piece it tells of the next one, and beyond the run of the last one.
  await lay([300, 0, 300, -400])
  // The moves add up, from x 600 to 100, -800 and 700. At 100 the piece from 0 to 300 takes over.
  // At -800 no track runs, so `lineOfLabel` falls back to the one named. At 700 the piece from 300
  // to 1000 has it again.
  for (const [x, at] of [
    [-500, 100],
    [-900, 100],
    [1500, 600],
  ]) {
    await step((transaction) => {
      sign.translate(p(x, 0))
      transaction.updateEntity(sign)
    })
    expect(hostOf(sign)).toBe(trackAt(at, 0))
  }
  // The remaining piece ends at x 300 and doesn't run on at 700, and the upper track is no
  // substitute for a label, so the sign goes too.
  await step((transaction) => transaction.destroyEntity(trackAt(600, 0)))
  expect(all('testSign')).toEqual([])
})

test('what stands beside a track stays there when that becomes shorter, or is stretched by one end', async () => {
  await lay([0, 0, 1000, 0], [0, 500, 1000, 500])
  await put('testSign', p(800, 60))
  await put('testSignal', p(800, 500))
  const [[sign], [signal]] = [all<DbSign>('testSign'), all<DbSignal>('testSignal')]
  const [lower, upper] = [trackAt(500, 0), trackAt(500, 500)] as DbTrack[]
  await step((transaction) => {
    // The sign at x 800 is now 400 beyond the new end and has to be drawn back.
    lower.end = p(400, 0)
    transaction.updateEntity(lower)
    // The window has caught the signal as well, and pushes it beyond the other end.
    upper.end = p(100, 500)
    // From x 800 to -300, which is before the start at 0, the end that did not move.
    signal.translate(p(-1100, 0))
    for (const one of [upper, signal]) transaction.updateEntity(one)
  })
  expect([hostOf(sign), hostOf(signal)]).toEqual([lower, upper])
  expect(sign.position.x).toBeLessThanOrEqual(400)
  expect(signal.position.x).toBeGreaterThanOrEqual(0)
})

test('a label stays on its slanted track when a stretch takes it along with an end beyond the other one', async () => {
  await lay([0, 0, 2000, 200])
  await put('testSign', p(1000, 100))
  await step((transaction) => {
    const [[track], [sign]] = [tracks(), all<DbSign>('testSign')]
    // The end moves by -3000 in x, and the sign by the same, to (-2000, 100): beyond the far end
    // and off the new slope. It stood on the axis before, so it has to be on it again.
    track.setByGeoLine(new GeoLine(p(0, 0), p(-1000, 200)))
    sign.translate(p(-3000, 0))
    for (const one of [track, sign]) transaction.updateEntity(one)
  })
  const [[track], [sign]] = [tracks(), all<DbSign>('testSign')]
  expect(track.axis.getNearest(sign.position).minDist).toBeLessThan(1e-6)
})

test('a device parts the lines that it is made for, moves the joint along and leaves them whole', async () => {
  await lay([0, 0, 1000, 0], [0, 0, 1000, 0, 7])
  await put('testBuffer', p(400, 0))
  // The track of level 7 lies in the same place and stays whole, because a buffer parts only
  // levels below 5.
  expect(spans()).toEqual([
    [0, 0, 400, 0],
    [0, 0, 1000, 0],
    [400, 0, 1000, 0],
  ])
  const [buffer] = all<DbBuffer>('testBuffer')
  // Two pieces of the lower level and the undivided one: a buffer also names lines that it doesn't
  // part.
  expect(buffer.customedProps.lineIds).toHaveLength(3)
  await step((transaction) => {
    buffer.translate(p(200, 0))
    transaction.updateEntity(buffer)
  })
  expect(spans()).toContainEqual([0, 0, 600, 0])
  // Through a buffer that is there already.
  await lay([600, -300, 600, 300])
  expect(spans()).toContainEqual([600, -300, 600, 0])
  // The upright pieces go together with the buffer, since being of level 0 they would part the
  // track at (600, 0) by themselves.
  const others = tracks().filter(({ axis }) => axis.start.x === axis.end.x)
  await step((transaction) => {
    for (const one of [buffer, ...others]) transaction.destroyEntity(one)
  })
  expect(spans()).toEqual([
    [0, 0, 1000, 0],
    [0, 0, 1000, 0],
  ])
})

test('a track that is turned by its end takes its signals along; one put elsewhere by hand stands alone', async () => {
  await lay([0, 0, 1000, 0])
  await put('testSignal', p(500, 0))
  const [signal] = all<DbSignal>('testSignal')
  const [track] = tracks()
  await step((transaction) => {
    track.write({ end: p(0, 1000) })
    transaction.updateEntity(track)
  })
  // It keeps its 500 from the start and turns with the track, from (500, 0) to (0, 500).
  expect([signal.position, signal.attrs.rotate]).toEqual([{ x: expect.closeTo(0), y: expect.closeTo(500) }, 90])
  await step((transaction) => {
    signal.translate(p(9000, 0))
    transaction.updateEntity(signal)
  })
  // Its track still exists, so it merely loses the link; a signal is erased when its track is, not
  // when it is moved away.
  expect([all('testSignal').length, hostOf(signal)]).toEqual([1, undefined])
})

test('a track that swings past a signal beside it takes it along on the same side', async () => {
  await lay([0, 0, 1000, 0])
  await put('testSignal', p(350, 50))
  await step((transaction) => {
    const [track] = tracks()
    // Now the signal's old place is as far from it as before, to its right.
    track.write({ end: p(960, 280) })
    transaction.updateEntity(track)
  })
  // The new direction is (0.96, 0.28) at the same length of 1000. 350 along it and 50 to its left
  // give x 336 - 14 = 322 and y 98 + 48 = 146. The old place would lie 0.96 * 50 - 0.28 * 350 =
  // -50 aside, so distance alone can't tell that the side changed.
  expect(all<DbSignal>('testSignal')[0].position).toEqual({ x: expect.closeTo(322), y: expect.closeTo(146) })
})

test('a track that is laid through two buffers ends in both', async () => {
  // The buffers come first here, so it is the new track that has to find them, and it is cut twice
  // in one commit.
  await put('testBuffer', p(300, 0), p(700, 0))
  await lay([0, 0, 1000, 0])
  expect(spans()).toEqual([
    [0, 0, 300, 0],
    [300, 0, 700, 0],
    [700, 0, 1000, 0],
  ])
  expect(all<DbBuffer>('testBuffer').map(({ lineIds }) => lineIds.length)).toEqual([2, 2])
})

test('what parted a track and is taken off it leaves the track whole and stays', async () => {
  await lay([0, 0, 1000, 0])
  await put('testGate', p(400, 0))
  const [gate] = all<DbGate>('testGate')
  expect(spans()).toHaveLength(2)
  await step((transaction) => {
    gate.translate(p(0, 900))
    transaction.updateEntity(gate)
  })
  // Unlike a signal whose track is erased, the gate stays, with an empty list.
  expect([spans(), all('testGate'), gate.lineIds]).toEqual([[[0, 0, 1000, 0]], [gate], []])
})

test('tracks that leave behind what parted them are one again, and parted when they are back', async () => {
  await lay([0, 0, 1000, 0])
  await put('testBuffer', p(400, 0))
  const push = (by: number) =>
    step((transaction) => {
      // Read anew at each push, as the first one leaves a single track where there were two.
      for (const track of tracks()) {
        track.translate(p(0, by))
        transaction.updateEntity(track)
      }
    })
  await push(900)
  // The buffer stays at (400, 0), so nothing holds the joint apart at y 900.
  expect(spans()).toEqual([[0, 900, 1000, 900]])
  await push(-900)
  expect(spans()).toHaveLength(2)
})

test('a change lets what lies beside it be drawn anew, and not the whole net behind that', async () => {
  // Three levels end to end, so that they aren't joined into one track; the third touches the
  // second but not the first.
  await lay([0, 0, 1000, 0, 0], [1000, 0, 2000, 0, 1], [2000, 0, 3000, 0, 2])
  const [first, second, third] = tracks()
  // As after loading, when nobody has heard of them.
  for (const track of tracks()) track.seenAs = undefined
  const drawn = new Set<DbEntity>()
  // The event may bring one entity or a list of them, which `flat` makes alike.
  editor.drawing.events.onUpdateEntity.addEventListener((changed) => {
    for (const one of [changed].flat()) drawn.add(one as DbEntity)
  })
  await step((transaction) => {
    first.write({ level: 5 })
    transaction.updateEntity(first)
  })
  expect([first, second, third].map((track) => drawn.has(track))).toEqual([true, true, false])
})

test('what lies beside something is drawn anew when that goes or moves, though nobody has looked at it before', async () => {
  await lay([0, 0, 1000, 0, 0], [500, -100, 500, 100, 1], [0, 900, 1000, 900, 0])
  const across = trackAt(500, 50) as DbTrack
  const [lower, upper] = [trackAt(100, 0), trackAt(100, 900)] as DbTrack[]
  /** As after loading: the picture came along. */
  const load = () => {
    for (const track of tracks()) Object.assign(track, { seenAs: undefined, watchers: undefined, cameAs: track.attrs })
  }
  let drawn: DbEntity[] = []
  editor.drawing.events.onUpdateEntity.addEventListener(
    (changed) => void drawn.push(...([changed].flat() as DbEntity[])),
  )
  const isDrawn = () => [lower, upper].map((track) => drawn.includes(track))
  load()
  // It leaves the lower track and arrives at the upper one, so both look different afterwards.
  await step((transaction) => {
    across.translate(p(0, 900))
    transaction.updateEntity(across)
  })
  expect(isDrawn()).toEqual([true, true])
  load()
  // The listener pushes to the variable, not to a certain array, so from here on it fills the new
  // one.
  drawn = []
  await step((transaction) => transaction.destroyEntity(across))
  // By now it crosses the upper track alone; the lower one must be left in peace.
  expect(isDrawn()).toEqual([false, true])
})
