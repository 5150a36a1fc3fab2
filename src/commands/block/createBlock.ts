/*
 * Turns entities of a drawing into a named block, under a given name or one that is found for it.
 * The jigs collect name, entities and base point as answers and refuse content that would make a
 * block contain itself. The command then settles what happens to a block of the same name, asking
 * the user where the request doesn't say, and commits either a new definition or new content for
 * the old one. Entities may vanish between the answers and the commit, so they are looked through
 * once more just before it.
 */
import { ask } from '#common/program/notify.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type CreateBlockOptions, createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../framework/commitChanges.ts'
import { lowerLeft } from '../framework/lowerLeft.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import { AskJig, type Question } from '../framework/stages/askJig.ts'
import { replaceContent } from './editing/blockLock.ts'
import {
  blocksAroundEdited,
  findBlock,
  freeBlockName,
  insertionsOf,
  refuseBlockName,
  wouldContainItself,
} from './blockNames.ts'
import { fillInsertions, firstValues, valuesIn } from './firstValues.ts'

export interface NewBlock {
  blockName: string
  basePoint: Point
  entities: DbEntity[]
  actionAfterCreation?: 'add' | 'convert'
  units?: number
  /** The block of that name gets this content, in all its insertions. */
  replaceSameNameBlock?: boolean
}

/**
 * A flag that is set makes take drop the value that came with the request, so that its question is
 * asked after all.
 */
interface PickedLater {
  setBasePositionOnJig?: boolean
  setSelectionOnJig?: boolean
}

/** Entities that a block can hold, and the point that will be its origin. */
export abstract class NewBlockJig extends AskJig<NewBlock> {
  protected readonly entitiesAndBase: Question<NewBlock>[] = [
    {
      key: 'entities',
      kind: 'objects',
      ask: 'help.selectSomeObjects',
      takesSelected: !this.attrs.setSelectionOnJig,
      options: { isAskedAnew: this.attrs.setSelectionOnJig === true },
      keywords: () => this.actions,
    },
    {
      key: 'basePoint',
      kind: 'point',
      ask: 'cmd.createBlock.base',
      proposal: ({ entities = [] }) => lowerLeft(entities, this.view.coordinate.currentAngle),
      keywords: () => this.actions,
    },
  ]

  /** What no block can hold. The user hears of it rather than missing it in the block later. */
  private unsupported(): DbEntity[] {
    const refused = this.drawing.selectSet.data.filter((entity) => !entity.canSelect('block'))
    if (refused.length) this.addHistroy(this.text('noun.entityNotSupported', { count: refused.length }))
    return refused
  }

  override onPrepare(): void {
    // The rest of what was selected before is enough.
    if (!this.attrs.setSelectionOnJig) this.drawing.selectSet.removeEntitiesImp(this.unsupported())
    super.onPrepare()
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const isPicking = this.question?.kind === 'objects'
    // The base check goes first, so the message about unsupported entities appears just when the
    // step would otherwise be taken. One such entity is enough to hold the step back.
    return super.canMoveToNextStage(stage, source) && !(isPicking && this.unsupported().length)
  }

  /** Whether what was selected stays beside the new block. */
  private get actions() {
    // No choice counts as 'convert', so the first use of the keyword switches to 'add'.
    const isKept = this.answers.actionAfterCreation === 'add'
    const handle = () => {
      this.answers.actionAfterCreation = isKept ? 'convert' : 'add'
      this.askAgain()
    }
    return [{ intlId: isKept ? 'cmd.createBlock.convert' : 'cmd.createBlock.keep', abbreviation: 'K', handle }]
  }

  protected override readonly settings = ['actionAfterCreation', 'units', 'replaceSameNameBlock'] as const

  /** A panel may leave the point and the objects to be picked in the drawing. */
  protected override take(given: Partial<NewBlock> & PickedLater): void {
    super.take(given)
    if (given.setBasePositionOnJig) delete this.answers.basePoint
    if (given.setSelectionOnJig) delete this.answers.entities
  }

  /**
   * Turns down a known name if its block is among blocksAroundEdited, or if the entities contain
   * that block: Beam can't be redefined from a selection that has an insertion of Beam in it. Name
   * and base point stay, the entities are asked for again, and false tells the caller that the
   * answers aren't complete.
   */
  protected override complete(): boolean {
    const { blockName = '', entities = [] } = this.answers
    const known = findBlock(this.drawing, blockName)
    const isOpen = known && blocksAroundEdited(this.drawing).has(known.selId)
    if (!known || !(isOpen || wouldContainItself(known, entities))) return true
    this.setHint(this.text('tips.block.containsItself'))
    delete this.answers.entities
    this.resetStage()
    return false
  }
}

export class CreateBlockJig extends NewBlockJig {
  /**
   * Fields of the base class are initialised first, so entitiesAndBase is there to be spread.
   */
  readonly questions: readonly Question<NewBlock>[] = [
    {
      key: 'blockName',
      kind: 'text',
      ask: 'cmd.createBlock.name',
      refuse: (name: string) => refuseBlockName(name),
    },
    ...this.entitiesAndBase,
  ]
}

/** Names the block by itself. */
export class QuickCreateBlockJig extends NewBlockJig {
  readonly questions = this.entitiesAndBase
  override onPrepare(): void {
    // Set before the base class prepares, because none of the questions here would fill it in.
    this.answers.blockName = freeBlockName(this.drawing, this.text('noun.extract'))
    super.onPrepare()
  }
}

/** What the block shows is replaced; its insertions stay where they are. */
function redefine(
  transaction: BatchRequestTransaction,
  block: DbExtract,
  { basePoint, entities, ...rest }: NewBlock & Pick<CreateBlockOptions, 'rotate'>,
) {
  const { drawing } = transaction
  // A temporary definition is made so that the helper builds the content. 'add' keeps it from
  // taking the source entities away; what the request asked for is still in rest and is heeded
  // further down.
  const options: CreateBlockOptions = { ...rest, basePoint, entities, actionAfterCreation: 'add' }
  const { extract } = createDbExtractInTransaction(transaction, options, drawing)
  const content = [...extract.entities()]
  const values = valuesIn(entities)
  // Has to come before the old content is destroyed, since firstValues is given the block as it
  // was.
  fillInsertions(transaction, block.selId, values, firstValues(block))
  // The temporary definition is withdrawn from the commit and from the drawing. Its content lives
  // on, because it was listed beforehand and gets the old block as its parent below.
  transaction.createItems.delete(extract.cid)
  drawing.forgetEntity(extract)
  for (const old of [...block.entities()]) transaction.destroyEntity(old)
  for (const entity of content) entity.setParentId(block.selId, true)
  // With 'add' the source entities stay and no insertion is made. Otherwise an insertion at the
  // base point takes their place and they are destroyed.
  if (rest.actionAfterCreation === 'add') return
  transaction.newEntity('blockReference', {
    ...newEntityAttrs(drawing),
    extractId: block.selId,
    position: { ...basePoint },
    rotate: rest.rotate,
    edit: values,
  })
  for (const entity of entities) transaction.destroyEntity(entity)
}

abstract class NewBlockCmd extends BaseCmd<NewBlock> {
  override resetSelectSetIfExceedLimit = false
  abstract readonly commitName: string

  override async onEnd(data?: NewBlock): Promise<void> {
    if (!data?.entities?.length) return
    const { drawing } = this
    const known = findBlock(drawing, data.blockName)
    if (known && !data.replaceSameNameBlock) {
      const answer = await ask('tips.block.redefine', ['cmd.createBlock.redefine', 'cmd.createBlock.leave'], {
        name: known.attrs.name,
        count: insertionsOf(drawing, known.selId).length,
      })
      // A question that is closed without an answer leaves the block as it is, too.
      if (answer !== 'cmd.createBlock.redefine') return
    }
    // Goes through the lock of the block: while a colleague edits it, the content isn't replaced.
    if (known) await replaceContent(drawing, known.selId, () => this.create(data, known))
    else void this.create(data)
  }

  private create(data: NewBlock, former?: DbExtract): Promise<unknown> | undefined {
    const { drawing } = this
    const { blockName, units = drawing.systemVariable.insertUnits as number | undefined } = data
    // A colleague may have erased some of it, or the block, while the question was open.
    const entities = data.entities.filter((entity) => !entity.isDestroyed())
    // If the former block is gone by now, the entities become a new block of that name.
    const known = former?.isDestroyed() ? undefined : former
    if (!entities.length) return undefined
    // A block lies level in the coordinate system in which it is made, and in that in which it is inserted.
    const rotate = this.view.coordinate.currentRotate
    drawing.selectSet.reset()
    return commitChanges(this, this.commitName, entities, (transaction) => {
      if (known) redefine(transaction, known, { ...data, entities, rotate })
      else {
        const options = { ...data, entities, blockName: blockName.trim(), units, rotate }
        createDbExtractInTransaction(transaction, options, drawing)
      }
    })
  }
}

export class CreateBlockCmd extends NewBlockCmd {
  readonly commitName = 'CreateBlockCmd'
  override initJig(attrs: this['attrs']) {
    // The caller's attrs are spread first, so they can't override ableToEditLocked.
    return new CreateBlockJig({ ...attrs, ableToEditLocked: false })
  }
}

export class QuickCreateBlockCmd extends NewBlockCmd {
  readonly commitName = 'QuickCreateBlockCmd'
  override initJig(attrs: this['attrs']) {
    return new QuickCreateBlockJig({ ...attrs, ableToEditLocked: false })
  }
}
