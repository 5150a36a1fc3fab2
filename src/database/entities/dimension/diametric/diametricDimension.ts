import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbRadialDimension } from '../radial/radialDimension.ts'

/** Measures a circle or an arc from one side to the other. */
export class DbDiametricDimension extends DbRadialDimension {
  static override readonly typeName: string = ObjectNameEnum.DiametricDimension
  static override readonly drawingAttributeName: string = 'diametricDimensions'

  protected override get farKey(): 'center' | 'farChordPoint' {
    return 'farChordPoint'
  }
}
