/*
 * The jig finds out which block is to be edited and ends with an EditedBlock: the insertion, those
 * around it, a name and perhaps a choice of parts. A block that is given or selected beforehand
 * skips the picking; otherwise a click supplies it. Both ways meet in take, which opens the panel
 * or goes straight to choose. From there the jig ends at once for a whole block, or shows copies
 * of the contents and lets some be picked. Those copies are temporary and have to be removed in
 * cleanup.
 */
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'
import { place } from '#database/entities/block/copies.ts'
import { type DbBlockReference, isDbBlockReference } from '#database/entities/block/reference.ts'
import { isDbSymbol } from '#database/entities/symbol/symbol.ts'
import { rectToBbox, transformBbox } from '#geometry/base/bboxMath.ts'
import { boxesMeet } from '#database/core/objects/entity.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import { commandOf } from '../../framework/panels/panelJigs.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import { freeBlockName } from '../blockNames.ts'
import type { EditedBlock } from './blockEditSession.ts'
import { keepSuited } from '../../selection/suited.ts'

export const RefEditDlgStage = {
  chooseEditBlock: 'chooseEditBlock',
  confirmDiscardEditBlock: 'confirmDiscardEditBlock',
  confirmSaveEditBlock: 'confirmSaveEditBlock',
  alertSaveEditBlock: 'alertSaveEditBlock',
} as const

/** A block in the one that was picked, as the panel lists it. */
export interface ExtractTree {
  blockName: string
  disabled: false
  readonly preview: string
  /** The insertion that the item stands for. */
  blockId: string
  children: ExtractTree[]
}

interface ChosenBlock {
  blockId?: string
  mode?: 'ALL' | 'SELECT'
  extractName?: string
}

/**
 * A missing definition passes as well, since only an anonymous flag that is exactly true rules a
 * block out.
 */
function isNamedBlock(entity: DbEntity): entity is DbBlockReference {
  if (!isDbBlockReference(entity) || !entity.editable || entity.attrs.isXref) return false
  const { extractId, symbolId } = entity.attrs
  return Boolean(extractId || symbolId) && definitionOf(entity)?.attrs.anonymous !== true
}

/**
 * Signs don't count: factors of -1 and 1 only mirror the block and are even, while 2 and 1 distort
 * it.
 */
const isEven = ({ attrs: { sx, sy } }: DbBlockReference) => numberEqual(Math.abs(sx), Math.abs(sy))

/** Blocks with a name that are not distorted: what is drawn in them can be put back. */
export const isEditable = (entity: DbEntity): entity is DbBlockReference => isNamedBlock(entity) && isEven(entity)

const isDistorted = (entity: DbEntity): boolean => isNamedBlock(entity) && !isEven(entity)

/**
 * The stages in order. PICK waits for a click, CHOOSE for the panel, and PARTS for a selection
 * that Enter ends.
 */
const PICK = 0
const CHOOSE = 1
const PARTS = 2

/** Asks which block is edited, and with a panel or the keyword also which of those inside it, or which of its parts. */
export class RefEditJig extends BaseJig<EditedBlock> {
  private selected?: DbBlockReference
  /** The insertion that lies under the click inside the selected one. */
  private nestedId?: string
  /**
   * Set by choose as soon as the block is settled. From then on, closing the panel no longer
   * cancels the jig.
   */
  private edited?: EditedBlock
  /** The first stage has begun. */
  private isAsking = false
  /** What stands for the entities of the block while some of them are picked. */
  private readonly parts = new Map<DbEntity, DbEntity>()

  private get hasPanel(): boolean {
    return commandOf(this)?.externalUI?.showModal !== undefined
  }

  override onPrepare(): void {
    this.maxStage = PARTS + 1
    const { selectSet } = this.drawing
    const { entity, entityId, props } = this.attrs
    // An entity goes before an id, and an id before the block named in the properties. Only
    // without any of them does the current selection count.
    const given = (entity ?? this.drawing.getObject(entityId ?? props?.blockId)) as DbEntity | undefined
    const chosen = given ? [given] : selectSet.data
    // isEditable doesn't look at the lock, so locked insertions are dropped here. Of several
    // suitable ones the first is taken.
    const [first] = chosen.filter(isEditable).filter(({ locked }) => !locked)
    if (!given && !chosen.some(isDistorted)) this.selection.leftOut = keepSuited(selectSet, isEditable)
    selectSet.reset()
    if (!first) {
      if (chosen.some(isDistorted)) tell('noun.editblock.distorted', {}, 'info')
      // Whoever names a block doesn't want to be asked for another one.
      if (given) this.cancel()
      return
    }
    this.take(first)
    // Without a panel, take has already run choose. For the mode "SELECT" that has set the block
    // but not moved the stage, so the jig must start at PARTS instead of the CHOOSE that take has
    // set.
    if (this.edited) this.initialStage = PARTS
    this.isAsking = true
  }

  private take(reference: DbBlockReference): void {
    this.selected = reference
    this.initialStage = CHOOSE
    // No panel and no mode means the whole block. With a panel the user decides there. Otherwise
    // the properties decide, and a blockId among them replaces that of the picked insertion, so a
    // nested block can be named directly.
    if (!this.hasPanel && !this.attrs.props?.mode) this.choose({ blockId: reference.selId, mode: 'ALL' })
    else if (this.hasPanel) this.openExternalUI()
    else this.choose({ blockId: reference.selId, ...this.attrs.props })
  }

  // ----- the panel -----

  getExtractTree(): ExtractTree | undefined {
    return this.selected && this.buildExtractTree(this.selected)
  }

  /**
   * The definitions passed on the way down travel along, and insertions of them are left out.
   * Without that, blocks that contain one another would make the recursion endless.
   */
  private buildExtractTree(reference: DbBlockReference, onTheWay: readonly unknown[] = []): ExtractTree {
    const definition = reference.extract()
    return {
      blockName: isDbSymbol(definition)
        ? freeBlockName(this.drawing, this.text('noun.extract'))
        : (definition.attrs.name ?? ''),
      disabled: false,
      // A getter, so that a preview is only drawn when the panel reads it and not for the whole
      // tree beforehand.
      get preview() {
        return definition.previewImg || definition.toPreview()
      },
      blockId: reference.selId,
      children: definition
        .entities()
        .filter(isEditable)
        .filter((inner) => !onTheWay.includes(inner.extract()))
        .map((inner) => this.buildExtractTree(inner, [...onTheWay, definition])),
    }
  }

  openExternalUI(): void {
    const { selected } = this
    const inputs = {
      modalName: RefEditDlgStage.chooseEditBlock,
      extractTree: this.getExtractTree(),
      blockRefId: this.nestedId ?? selected?.selId,
    }
    // The callback can come several times: "apply" only shows a block and leaves the panel's
    // question open, "confirm" settles it. Any other answer cancels, but only while nothing is
    // chosen and the jig still runs.
    commandOf(this)?.showExternalUI(inputs, (data: ChosenBlock, type) => {
      if (type === 'confirm') this.choose(data)
      else if (type === 'apply') this.highlight(data?.blockId)
      else if (!this.edited && this.isRunning) this.cancel()
    })
  }

  private highlight(blockId: string | undefined): void {
    const path = blockId && this.pathTo(blockId)
    this.setPreviewEntity('chosen', path ? this.shownAt(path) : undefined)
  }

  /** The insertion where the drawing shows it. */
  private shownAt(path: readonly DbBlockReference[]): DbEntity {
    const copy = path[path.length - 1].clone({ retainExtractId: true })
    // Placed from the inside out. For a path of A, B and C, the copy of C goes through the matrix
    // of B first and then through that of A, because each matrix leads from a block into what
    // surrounds it.
    return path.slice(0, -1).reduceRight<DbEntity>((shown, outer) => place(shown, outer.getTransformMatrix()), copy)
  }

  /** From the picked insertion to the one of that name inside it. */
  private pathTo(
    blockId: string,
    from = this.selected,
    above: DbBlockReference[] = [],
  ): DbBlockReference[] | undefined {
    // An insertion that is already on the path isn't entered again, which ends the search in
    // blocks that contain themselves.
    if (!from || above.includes(from)) return undefined
    const path = [...above, from]
    if (from.selId === blockId) return path
    // Depth first, and the first match wins.
    for (const inner of from.definitionEntities().filter(isEditable)) {
      const found = this.pathTo(blockId, inner, path)
      if (found) return found
    }
    return undefined
  }

  private choose({ blockId, mode = 'ALL', extractName }: ChosenBlock = {}): void {
    // An id that is missing, or that isn't found inside the picked insertion, cancels the jig.
    const path = blockId ? this.pathTo(blockId) : undefined
    if (!path) {
      this.cancel()
      return
    }
    const reference = path[path.length - 1]
    const name = extractName || freeBlockName(this.drawing, this.text('noun.extract'))
    // "within" runs from the outermost insertion to the one directly around the reference, and is
    // empty when the picked block itself is edited. For Leaf inside Tree it holds just the
    // insertion of Tree.
    this.edited = { reference, within: path.slice(0, -1), name }
    if (mode === 'ALL') this.end(this.edited)
    else if (this.isAsking) this.resetStage(PARTS)
  }

  // ----- stages -----

  override onStartStage(stage: number): void {
    this.isAsking = true
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, UpdateSelectedModelsTips: true })
    if (stage === PICK) {
      this.setCursor('rect')
      const selectParts = () => {
        // take reads this mode after the click. Asking again also renews the message, now without
        // the keyword.
        this.attrs.props = { ...this.attrs.props, mode: 'SELECT' }
        this.askAgain()
      }
      const keywords = [{ intlId: 'cmd.editBlockInPlace.parts', abbreviation: 'P', handle: selectParts }]
      this.setMessage(this.text('noun.editblock.selectRef'), this.hasPanel || this.attrs.props?.mode ? [] : keywords)
      void this.acquireSelectionSet([], undefined, {
        isReset: true,
        onlySelectByClick: true,
        maxSelectionCount: 1,
        hideSelectedGripPoints: true,
        filterFunction: isEditable,
      })
    } else if (stage === PARTS) this.askForParts()
  }

  private askAgain(): void {
    this.resetStage()
  }

  private askForParts(): void {
    const { edited } = this
    if (!edited) return
    const path = [...(edited.within ?? []), edited.reference]
    this.setCursor('rect')
    this.setMessage(this.text('noun.editblock.selectNestEntities'))
    for (const entity of edited.reference.definitionEntities()) {
      // The originals have coordinates of their block, so each copy is carried outwards through
      // all the insertions on the path to lie where the user sees the entity.
      const copy = path.reduceRight<DbEntity>(
        (shown, outer) => place(shown, outer.getTransformMatrix()),
        entity.clone({ retainExtractId: true }),
      )
      copy.status = 'preview'
      // Picks hit the copies; this map leads back to the entities that are meant.
      this.parts.set(copy, entity)
    }
    const shown = [...this.parts.keys()]
    this.drawing.addEntity(shown)
    void this.acquireSelectionSet([], shown, {
      isReset: true,
      hideSelectedGripPoints: true,
      customMessage: (num) => this.text('noun.editblock.addRefChildEntities', { num }),
    })
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const count = this.drawing.selectSet.getSelectNum()
    if (stage === PICK && !count) this.setHint(this.text('noun.editblock.selectRefNotFind'))
    // A click is enough for the block. The parts may be many, so there only Enter goes on.
    return stage === PICK ? count > 0 : stage === PARTS && source === 'enter'
  }

  override onStopStage(stage: number): void {
    const { selectSet } = this.drawing
    const [picked] = selectSet.data
    if (stage === PICK && picked && isEditable(picked)) {
      // Must come before take, which may open the panel, and that preselects the nested block
      // found here.
      this.nestedId = this.nestedAt(picked)
      selectSet.reset()
      this.take(picked)
    } else if (stage === PARTS && this.edited) {
      // The ids are those of the originals. Anything selected that isn't one of the copies has no
      // entry and falls out.
      const only = new Set(selectSet.data.flatMap((copy) => this.parts.get(copy)?.selId ?? []))
      // Without any there is nothing to edit.
      this.end(only.size ? { ...this.edited, only } : undefined)
    }
  }

  /** A block that can't be picked says why. */
  override onMouseUp(event: PointerEvent): void {
    super.onMouseUp(event)
    const { lastSelectionClickPos: at, view } = this
    // Once a block has been taken there is nothing to explain. Only a click that led to none is
    // looked up again, this time among distorted blocks.
    if (!this.isRunning || this.selected || !at) return
    if (view.getSelectUtil().setFilterFunction(isDistorted).getEntityByPos(at))
      this.setHint(this.text('noun.editblock.distorted'))
  }

  private nestedAt(reference: DbBlockReference): string | undefined {
    const { lastSelectionClickPos: at } = this
    if (!at) return undefined
    const rect = rectToBbox(this.view.getSelectRect(at))
    // The click is brought into the coordinates of the block, where its entities have their boxes.
    // With the insertion at (100, 100), a click at (100, 120) becomes (0, 20). Only the first
    // level is searched, and by boxes, so a click between the lines of a nested block can find it
    // too.
    const box = transformBbox(rect, reference.getTransformMatrix().inverse())
    const definition = reference.extract() as DbBaseExtract
    return definition.entities().find((entity) => isEditable(entity) && boxesMeet(entity.bbox(), box))?.selId
  }

  override cleanup(): void {
    const shown = [...this.parts.keys()]
    this.drawing.selectSet.reset()
    // The copies were added to the drawing only for picking. Their removal is announced before the
    // map is emptied, as it holds the only list of them.
    if (shown.length) this.drawing.events.onDestroyEntity.dispatch(shown)
    this.parts.clear()
    super.cleanup()
  }
}
