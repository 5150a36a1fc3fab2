/*
 * Places a north arrow with its letter. The first click sets the position and is enough; a second
 * one gives the direction. The jig builds one record from the points and fields, and a shared
 * helper turns it into an arrow with its letter, both for the preview and for storing. The command
 * adds layer and text style in the same transaction.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbNorthThumb } from '../../objects/annotation/arrow/northThumb.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchType } from '../../shared/names.ts'
import { heightField, plainField } from '../marks/fields.ts'
import { ArchCmd, type Placed } from '../shared/archCmd.ts'
import { MarkJig } from '../shared/markJig.ts'

interface NorthParams {
  radius: number
  text: string
}

/** With its letter, which is an object of its own beside the needle. */
function northThumb(drawing: DbDrawing, { typeName, ...record }: Placed): DbNorthThumb {
  // updateMtext() has to run before the child entities are read, because both callers expect the
  // letter among them.
  const thumb = drawing.createPreviewEntity<DbNorthThumb>(typeName, record)
  thumb.updateMtext()
  return thumb
}

class NorthThumbJig extends MarkJig<NorthParams> {
  readonly fields = [
    heightField('radius', 'word.radius', 12),
    plainField('text', 'wsd.common.textContent', this.text('noun.northThumb.north')),
  ] as MarkJig<NorthParams>['fields']
  /** Up, unless a second click says where north is. */
  protected override get enough(): number {
    return 1
  }

  protected nextPoint(count: number): string | undefined {
    // A count of 2 reads past the end of the list and gives undefined, so no third point is asked
    // for.
    return ['arch.northThumb.position', 'arch.northThumb.north'][count]
  }
  protected override isDirection(count: number): boolean {
    // The second point serves as a direction and not as a place.
    return count === 1
  }
  protected build([position, north]: readonly Point[]): Placed {
    const { currentAngle } = this.view.coordinate
    // From (500, 500) to (900, 500) the angle is 0. Without a second point the arrow is turned a
    // quarter from the current axis, which gives 90 degrees when that axis is at 0.
    const angle = north ? directionAngle(position, north) : currentAngle + Math.PI / 2
    const { drawingRatio } = this.frame
    const customedProps = { ...this.params, rotate: toDegree(angle), drawingRatio, layoutAngle: 0 }
    return { typeName: ArchType.NORTH_THUMB, position, customedProps }
  }
  protected override show(points: readonly Point[]): void {
    // Before the first point there is no position to build from.
    if (!points.length) return
    const thumb = northThumb(this.drawing, this.build(points))
    // The letter is an entity of its own, so it has to be listed beside the needle to be seen.
    this.setPreviewEntities('north', [thumb, ...thumb.childEntities()])
  }
}

/** A needle that points north. */
export default class DrawNorthThumbCmd extends ArchCmd<Placed> {
  protected readonly label = 'DrawNorthThumb'
  protected override readonly layerFunction = LayerTranslateKeyEnum.SYMBOL

  override initJig(attrs: this['attrs']) {
    return new NorthThumbJig(attrs)
  }
  override onEnd(record?: Placed): Promise<unknown> | undefined {
    const { drawing } = this
    return (
      record &&
      this.commit((transaction, layerOf) => {
        // The style is queued in the transaction that also stores the arrow, so both belong to one
        // step.
        const { selId: textStyleId } = queueTextStyle(transaction, _VCH_DIM)
        // The record comes last, so its values win over those for new entities.
        const thumb = northThumb(drawing, { ...newEntityAttrs(drawing), layerId: layerOf(), ...record })
        // The letter exists only once the arrow is built, so its style is set afterwards. This
        // must come before the arrow is handed to the transaction.
        for (const letter of thumb.childEntities()) letter.replaceAttrs({ ...letter.attrs, textStyleId })
        transaction.newEntityByDbModel(thumb)
      })
    )
  }
}
