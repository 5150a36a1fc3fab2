/*
 * Places another drawing in this one as an external reference. The jig settles which drawing is
 * meant, by typed name or by an id given from outside, and has it loaded before it asks for the
 * point, so the preview has something to show. Scale and overlay are side choices offered while
 * the point is asked. Preview and final entity are built by the same function and therefore agree.
 * The command then commits the new reference, together with the removal of those it replaces.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { getLayerId } from '#database/layers/layers.ts'
import type { Point } from '#geometry/base/types.ts'
import { AskJig, type Question } from '../framework/stages/askJig.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import { findDrawing, loadReferenced, otherDrawings, referencesOf } from './names.ts'

export interface PlacedDrawing {
  drawingId: string
  point: Point
  scale?: { x?: number; y?: number; z?: number }
  opacity?: number
  /** For this drawing alone, not for those that refer to it. */
  isOverlaid?: boolean
  /** A lost drawing whose references go when this one is placed. */
  replaces?: string
}

interface Answers extends PlacedDrawing {
  name?: string
  factor?: number
}

/**
 * Handed to getLayerId at each placing, so that references share one layer instead of taking the
 * current one.
 */
const XREF = { name: 'XREF', color: '7', lineType: 'Continuous', lineWeight: -3 }

export class ExternalReferenceJig extends AskJig<Answers> {
  /**
   * The factor is not asked unless the S keyword turns this on.
   */
  private wantsScale = false

  readonly questions: readonly Question<Answers>[] = [
    {
      key: 'name',
      kind: 'text',
      ask: 'cmd.insertExternalReference.name',
      resolve: async (name) => {
        // An id that came from outside wins, and the text is then not looked up at all.
        const drawingId = this.answers.drawingId ?? (await findDrawing(this.drawing, name))
        // Throws when the drawing is unreadable or leads back to this one, so the point is not
        // asked for such a drawing.
        await loadReferenced(this.drawing, drawingId)
        return { drawingId }
      },
      keywords: () => [{ intlId: 'cmd.insertBlock.list', abbreviation: '?', handle: () => void this.list() }],
    },
    {
      key: 'factor',
      kind: 'number',
      ask: 'cmd.insertBlock.scale',
      when: () => this.wantsScale,
      // Refuses zero, which would shrink the drawing to nothing, and NaN. A negative factor
      // passes.
      refuse: (factor: number) => (factor ? undefined : 'noun.inputErr'),
    },
    {
      key: 'point',
      kind: 'point',
      ask: 'cmd.insertBlock.position',
      keywords: () => [
        {
          intlId: 'cmd.insertBlock.scale',
          abbreviation: 'S',
          handle: () => {
            this.wantsScale = true
            // An earlier factor is dropped, so that choosing S once more asks for a new number
            // instead of keeping the old one.
            delete this.answers.factor
            this.askAgain()
          },
        },
        {
          intlId: this.answers.isOverlaid
            ? 'cmd.insertExternalReference.attach'
            : 'cmd.insertExternalReference.overlay',
          abbreviation: 'O',
          handle: () => {
            this.answers.isOverlaid = !this.answers.isOverlaid
            this.askAgain()
          },
        },
      ],
    },
  ]

  protected override take(given: Partial<Answers>): void {
    super.take(given)
    const { drawingId, scale, opacity, isOverlaid, replaces } = given
    // Assigns all five fields, so one that is missing from what was given becomes undefined.
    this.answers = { ...this.answers, drawingId, scale, opacity, isOverlaid, replaces }
    // The panel has chosen, and the drawing still has to be read.
    if (drawingId && !this.answers.name) this.resolveNow('name', drawingId)
  }

  private async list(): Promise<void> {
    // A failed request counts as an empty list, as listing names is a mere help and must not end
    // the command.
    const names = (await otherDrawings(this.drawing).catch(() => [])).map(({ name }) => name)
    // The command may have ended while the names were on their way.
    if (this.isRunning) this.addHistroy(names.join(', '))
  }

  protected override onPoint(point: Point): void {
    this.setPreviewEntity('reference', { ...recordOf({ ...this.answers, point } as Answers, this), typeName: KIND })
  }
}

const KIND = ObjectNameEnum.ExternalReference

/**
 * The scale of each axis is multiplied by the common factor, and whatever is missing counts as 1:
 * a scale of { x: 2 } with factor 3 gives sx 6, sy 3 and sz 3. Opacity is left out altogether when
 * it was not given.
 */
const recordOf = (
  { drawingId, point, scale, factor = 1, opacity, isOverlaid = false }: Answers,
  { view }: Pick<BaseCmd, 'view'>,
) => ({
  isXref: true,
  extractId: drawingId,
  isOverlaid,
  ...(opacity !== undefined && { opacity }),
  rotate: view.coordinate.currentRotate,
  position: { x: point.x, y: point.y },
  sx: (scale?.x ?? 1) * factor,
  sy: (scale?.y ?? 1) * factor,
  sz: (scale?.z ?? 1) * factor,
  annos: [],
  edit: {},
})

/** Shows another drawing in this one. */
export class ExternalReferenceCmd extends BaseCmd<Answers> {
  override clearPreviewWhenEnded = true

  override initJig(attrs: this['attrs']) {
    return this.isRefusedInBlock() ? undefined : new ExternalReferenceJig(attrs)
  }

  override async onEnd(data?: Answers): Promise<void> {
    if (!data?.drawingId) return
    const { drawing } = this
    const manager = referencesOf(drawing)
    // Every reference to the lost drawing goes, not just one. Without a manager there is nothing
    // to replace.
    const replaced = data.replaces
      ? (manager?.getExternalReferences().filter(({ attrs }) => attrs.extractId === data.replaces) ?? [])
      : []
    await commitChanges(this, 'externalReference', replaced, (transaction) => {
      transaction.isDirection = false
      for (const lost of replaced) transaction.destroyEntity(lost)
      const layerId = getLayerId(drawing, XREF, transaction)
      // The layer is found among the created items just when this transaction made it. A layer
      // that was there before is left as it is, so one that the user has unlocked stays unlocked.
      const made = [...transaction.createItems.values()].find(({ selId }) => selId === layerId) as DbLayer | undefined
      // Nobody shall move it by accident.
      made?.updateAttrs((draft) => {
        draft.locked = true
      })
      transaction.newEntity(KIND, { ...recordOf(data, this), parent_id: drawing.id, layerId })
    })
    // Dispatched after the awaited commit, so listeners find the new reference in place.
    manager?.completedEvent.dispatch()
  }
}
