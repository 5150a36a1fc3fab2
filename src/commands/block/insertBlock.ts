/*
 * The command inserts a block of the drawing or a symbol of the library. Its jig collects the
 * answers: a name that is resolved to an id, a scale and a rotation if a keyword asks for them,
 * and the place. While the pointer moves, recordOf turns the answers so far into a preview, and
 * onEnd builds the final record with the same function, so both agree in size, rotation and first
 * values. The name is remembered as the proposal for the next time.
 */
import { UserError } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { EntityAttrs } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { isFrameRecord } from '#database/core/objects/typeNames.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import { findSymbolByName } from '#database/library/symbolLibrary.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../framework/commitChanges.ts'
import { lastUsed } from '../framework/lastUsed.ts'
import { AskJig, type Question } from '../framework/stages/askJig.ts'
import { blocksAroundEdited, findBlock, namedBlocks } from './blockNames.ts'
import { firstValues } from './firstValues.ts'

export interface Insertion {
  /** Of a block, or of a symbol in the library. */
  name?: string
  /**
   * Where both ids are present, this one goes before symbolId.
   */
  extractId?: string
  symbolId?: string
  position: Point
  scale: number
  /** Degrees. */
  rotate: number
}

const LAST = 'insertBlock'

export class InsertBlockJig extends AskJig<Insertion> {
  /** What a keyword has asked for beside the place. */
  private wanted?: 'scale' | 'rotate'

  /**
   * Asked in this order. Scale and rotation are passed over until a keyword at the last question
   * has set "wanted".
   */
  readonly questions: readonly Question<Insertion>[] = [
    {
      key: 'name',
      kind: 'text',
      ask: 'cmd.insertBlock.name',
      // A caller that gives an id isn't asked for a name.
      when: ({ extractId, symbolId }) => !extractId && !symbolId,
      proposal: () => this.proposed?.attrs.name,
      // Refuses the block that is open for editing and those around it, since inserting one would
      // make a block contain itself. Unknown names pass here and are dealt with by find.
      refuse: (name: string) => {
        const block = findBlock(this.drawing, name)
        return block && blocksAroundEdited(this.drawing).has(block.selId) ? 'tips.block.containsItself' : undefined
      },
      resolve: (name: string) => this.find(name),
      keywords: () => [{ intlId: 'cmd.insertBlock.list', abbreviation: '?', handle: () => this.list() }],
    },
    {
      key: 'scale',
      kind: 'number',
      ask: 'cmd.insertBlock.scale',
      when: () => this.wanted === 'scale',
      // Zero would leave nothing to see. Negative factors are let through.
      refuse: (factor: number) => (factor ? undefined : 'noun.inputErr'),
    },
    { key: 'rotate', kind: 'angle', ask: 'cmd.insertBlock.rotation', when: () => this.wanted === 'rotate' },
    {
      key: 'position',
      kind: 'point',
      ask: 'cmd.insertBlock.position',
      keywords: () => [this.asking('scale', 'S'), this.asking('rotate', 'R')],
    },
  ]

  /** The last one again, unless it is open for editing. */
  private get proposed(): DbExtract | undefined {
    const shut = blocksAroundEdited(this.drawing)
    const free = namedBlocks(this.drawing).filter(({ selId }) => !shut.has(selId))
    const last = findBlock(this.drawing, lastUsed.get(LAST, ''))
    // Falls back to the first free block when the last one was deleted, renamed or is open, and to
    // no proposal when there is none.
    return last && free.includes(last) ? last : free[0]
  }

  private asking(what: 'scale' | 'rotate', abbreviation: string) {
    const handle = () => {
      this.wanted = what
      // An earlier answer has to go, or asking for the scale a second time would find it answered
      // already.
      delete this.answers[what]
      this.askAgain()
    }
    return { intlId: `cmd.insertBlock.${what}`, abbreviation, handle }
  }

  private list(): void {
    const names = namedBlocks(this.drawing).map(({ attrs }) => attrs.name)
    // The plain sort goes by character codes, so capitals come before small letters.
    this.addHistroy(names.length ? names.sort().join(', ') : this.text('tips.block.none'))
  }

  /**
   * Answers given with the command. An id goes before the name. A name that fits no block and
   * comes without a symbol is dropped, so that it is asked for.
   */
  protected override take(given: Partial<Insertion>): void {
    super.take(given)
    const { symbolId, name = '' } = given
    const extractId = given.extractId ?? findBlock(this.drawing, name)?.selId
    if (name && !extractId && !symbolId) delete this.answers.name
    if (extractId || symbolId) Object.assign(this.answers, { extractId, symbolId })
  }

  /** A block of the drawing, else a symbol of the library. */
  private find(name: string): Promise<Partial<Insertion>> | undefined {
    const { drawing } = this
    const block = findBlock(drawing, name)
    if (!block) return this.search(name)
    // The id is stored directly, and undefined tells that there is nothing to wait for. Only the
    // search in the library returns a promise.
    this.answers.extractId = block.selId
    return undefined
  }

  private async search(name: string): Promise<Partial<Insertion>> {
    this.setHint(this.text('tips.block.searching'), 'info')
    const symbolId = await findSymbolByName(this.drawing, name)
    if (!symbolId) throw new UserError('tips.block.unknown', { name })
    return { symbolId }
  }

  protected override onPoint(position: Point): void {
    // The position under the pointer replaces any in the answers for this preview only; the
    // answers stay as they are.
    const shown = { ...newEntityAttrs(this.drawing), ...recordOf({ ...this.answers, position }, this) }
    this.setPreviewEntity('block', { ...shown, typeName: typeOf(shown, this) })
  }
}

/** Title blocks are a kind of their own. */
const typeOf = (record: EntityAttrs, { drawing }: Pick<BaseCmd, 'drawing'>) =>
  isFrameRecord(drawing, record) ? ObjectNameEnum.Frame : ObjectNameEnum.BlockReference

/** A block that was drawn in other units is inserted in its true size. */
function recordOf(
  { extractId, symbolId, position, scale = 1, rotate = 0 }: Partial<Insertion>,
  { drawing, view }: Pick<BaseCmd, 'drawing' | 'view'>,
): EntityAttrs {
  const shown = extractId ? { extractId } : { symbolId }
  const sample = drawing.createTempEntity(ObjectNameEnum.BlockReference, shown)
  // A factor that is missing, zero or not a number counts as 1. With a scale of 2 and a
  // unitsFactor of 10 the size is 20.
  const size = scale * (Number(sample.getPropertyByKey('unitsFactor')) || 1)
  // The rotation is meant relative to the view: 30 degrees in a view turned by 90 are stored as
  // 120. The position is copied, so the record doesn't share the caller's point.
  return {
    ...shown,
    position: { ...(position as Point) },
    sx: size,
    sy: size,
    sz: size,
    rotate: rotate + view.coordinate.currentRotate,
    edit: firstValues(definitionOf(sample)),
  }
}

export class InsertBlockCmd extends BaseCmd<Insertion> {
  override initJig(attrs: this['attrs']) {
    return new InsertBlockJig(attrs)
  }

  override onEnd(data?: Insertion): void {
    const { drawing } = this
    if (!data) return
    // A colleague may have deleted the block meanwhile.
    const shown = data.extractId ? drawing.getObject(data.extractId) : drawing.getSymbol(data.symbolId)
    if (!shown || shown.isDestroyed()) return
    // An insertion by id alone has no name and leaves the remembered one as it is.
    if (data.name) lastUsed.set(LAST, data.name)
    const record = { ...newEntityAttrs(drawing), ...recordOf(data, this) }
    void commitChanges(this, 'InsertBlockCmd', [], (transaction) => transaction.newEntity(typeOf(record, this), record))
  }
}
