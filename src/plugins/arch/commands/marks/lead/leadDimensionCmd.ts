import type { Point } from '#geometry/base/types.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { MarkCmd, type Placed } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { leadLooks } from '../looks.ts'
import { type LeadOptions, leadShape } from './leadShape.ts'

interface LeadParams extends LeadOptions {
  upText: string
  downText: string
  textStyleId: string
}

const steps = ['specifyFirstPoint', 'specifyLeadlinePosition', 'specifyTextBaselinePosition']

class LeadDimensionJig extends MarkJig<LeadParams> {
  readonly fields = [
    ...leadLooks,
    { field: 'fixedAngle', message: 'arch.lead.fixedAngle', kind: 'switch', default: false },
    {
      ...{ field: 'angle', message: 'arch.lead.angle', kind: 'number', default: 60, min: 1, max: 90, unit: '°' },
      when: ({ fixedAngle }: LeadParams) => fixedAngle,
    },
    {
      ...{ field: 'others', message: 'arch.lead.others', kind: 'select', default: 'meeting' },
      options: ['meeting', 'parallel', 'collinear'].map((value) => ({ value, message: `arch.lead.${value}` })),
    },
    { field: 'sameLengthLeadLine', message: 'arch.lead.sameLength', kind: 'switch', default: false },
  ] as MarkJig<LeadParams>['fields']
  protected override get enough(): number {
    return steps.length
  }

  /** Further leaders are asked for until Enter. */
  protected nextPoint(count: number): string {
    return `arch.leadDimension.${steps[count] ?? 'specifyOtherPoints'}`
  }
  protected build(points: readonly Point[]): Placed | undefined {
    const { frame, params } = this
    const shape = leadShape(points, params, this.view.coordinate.currentAngle)
    if (!shape) return undefined
    const { angle: _angle, others, sameLengthLeadLine: _same, textStyleId, ...looks } = params
    return {
      ...{ typeName: ArchObjectNameEnum.LeadDimension, ...frame, ...looks, ...shape },
      ...{ parallel: others === 'parallel', collinear: others === 'collinear' },
      ...(textStyleId && { textStyleId }),
    }
  }
}

/** Texts on a line, with leaders to what they explain. */
export default class LeadDimensionCmd extends MarkCmd {
  protected readonly label = 'LeadDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.LEAD_DIMENSION

  override initJig(attrs: this['attrs']) {
    return new LeadDimensionJig(attrs)
  }
}
