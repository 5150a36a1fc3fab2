/*
 * Drives a whole step past the size limit and checks that it leaves no trace. The drawing holds
 * one parametric bar and 5100 lines; the step changes all of them, adds a line and deletes one,
 * then commits. Nothing may reach the server, and objects, block content and search index must
 * stand as before the step. A last small step shows that the bar can still be changed.
 */
import { expect, test } from 'vitest'
import { feature } from '#common/feature.ts'
import { buildId } from '#common/ids.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import { type MessageValues, setNotifier } from '#common/program/notify.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import { testDrawing } from '#testing/drawing.ts'
import { BatchRequestTransaction } from '../requestTransaction.ts'

/**
 * A block whose content is one line from 0 to `width`, so its extent and the `x2` inside show
 * which width is in force.
 */
class DbBar extends DbCustomBlockEntity<{ width: number }> {
  static override readonly typeName = 'bar'
  static override readonly defaultProps = { width: 10 }
  override buildTemplateEntitiesAttributes({ width }: { width: number }) {
    return [{ typeName: 'line', x1: 0, y1: 0, x2: width, y2: 0 }]
  }
}

const DRAWING = `3:${'a'.repeat(32)}`

test.each(['named to the step', 'found by it'])(
  'too many changes of objects %s are taken back before they are sent',
  async (way) => {
    const told: [string, MessageValues?][] = []
    // Stands in for the message display and keeps the key and values of each message, so that the
    // refusal can be compared as data.
    const restore = setNotifier({ tell: (...one) => told.push([one[0], one[1]]), ask: async () => undefined })
    const drawing = testDrawing([core, line, block, feature({ customClasses: [DbBar] })], { id: DRAWING })
    const server = acceptingServer(100_000)
    drawing.options.commitServer = server
    const first = new BatchRequestTransaction(drawing)
    const bar = first.newEntity<DbBar>('bar', {})
    await first.commit('drawBar')
    // Just above the 5000 below which `mostOf` doesn't measure at all.
    const lines = Array.from({ length: 5100 }, (_, i) =>
      drawing.createNormalEntity<DbEntity>(ObjectNameEnum.Line, {
        ...{ id: buildId(TypeEnum.line, DRAWING, i + 1), parent_id: DRAWING, x1: 0, y1: i, x2: 1, y2: i },
      }),
    )
    drawing.addEntity(lines)
    // Copied into an array of its own, so that the later comparison is with the entities from
    // before the step.
    const content = [...bar.extract().entities()]
    const stored = server.batches.length

    const models = [bar, ...lines]
    const step = new BatchRequestTransaction(drawing, undefined, way === 'found by it' ? [] : models)
    // 306 million signs.
    const note = 'x'.repeat(60_000)
    for (const one of lines) one.replaceAttrs({ ...one.attrs, note })
    bar.updateCustomedProps((props) => void (props.width = 500))
    for (const one of models) step.updateEntity(one)
    const fresh = step.newEntity<DbEntity>(ObjectNameEnum.Line, { x1: 0, y1: 0, x2: 9, y2: 9 })
    step.destroyEntity(lines[7])
    expect(await step.commit('change')).toBeUndefined()
    restore()

    expect(told).toEqual([['tips.step.tooLarge', { C: expect.any(Number) }]])
    // The message names how many objects would fit, which must be fewer than the 5100 lines.
    expect(told[0][1]?.C).toBeLessThan(5100)
    expect(server.batches).toHaveLength(stored)
    expect(lines.filter((one) => one.attrs.note || one.isChanged || one.isDestroyed())).toEqual([])
    expect(fresh.isDestroyed()).toBe(true)
    expect(drawing.entities()).toHaveLength(models.length)
    expect(bar.extract().entities()).toEqual(content)
    // With a width of 500 the bar would cross x = 400; the lines end at x = 1.
    expect(drawing.searchEntities({ minX: 400, minY: -1, maxX: 401, maxY: 1 })).toEqual([])
    expect(drawing.searchEntities({ minX: 9, minY: -1, maxX: 10, maxY: 0 })).toEqual([bar])

    // It can be changed as before.
    const next = new BatchRequestTransaction(drawing, undefined, [bar])
    // A width of 20 must arrive as `x2` = 20 in the renewed content.
    bar.updateCustomedProps((props) => void (props.width = 20))
    next.updateEntity(bar)
    await next.commit('change')
    expect(
      bar
        .extract()
        .entities()
        .map(({ attrs }) => attrs.x2),
    ).toEqual([20])
  },
)
