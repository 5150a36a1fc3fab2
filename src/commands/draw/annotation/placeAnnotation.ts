import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import { AskJig, type Question } from '../../framework/stages/askJig.ts'

interface Placed {
  position: Point
}

/** An attribute of the block that is edited: a panel has said all of it but its place. */
export class PlaceAnnotationJig extends AskJig<Placed> {
  readonly questions: readonly Question<Placed>[] = [
    { key: 'position', kind: 'point', ask: 'cmd.createAnnotation.position' },
  ]
  private readonly annotation: ObjectAttrs = this.attrs.annotation

  protected override onPoint(position: Point): void {
    const record = { ...this.annotation, position, format: this.annotation.name }
    this.setPreviewEntity('text', { ...record, typeName: ObjectNameEnum.Annotation })
  }
  override end(data?: Placed): void {
    super.end(data && { ...this.annotation, ...data })
  }
}
