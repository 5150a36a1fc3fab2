import { defaultParams, type ParamField } from '#common/program/paramFields.ts'
import { amount, yesNo } from '../../../shared/objects/fields.ts'

/** Where the values used last are kept. */
export const WSD_PIPESLEOPE = 'WSD_PIPESLEOPE'
/** As a slope: each pipe tells its own. */
export const OWN_SLOPE = '读图'
/** The slope after a text without a number was picked. */
export const NO_SLOPE = '-1'

export interface PipeSlopeParams {
  /** One pipe, whose label follows the pointer, or all that are selected. */
  labelType: '0' | '1'
  /** What the user changed last; "selectSlope" asks for a text of the drawing that tells the slope. */
  changeKeys: readonly string[]
  slope: string
  pipeLineSlope: boolean
  pipeLineLen: boolean
  /** Only an arrow, without texts. */
  waterFlowDir: boolean
  /** That arrow lies on the pipe. */
  arrowOnline: boolean
  /** Sizes are those on paper. */
  arrowLength: number
  arrowSize: number
  LabelHeight: number
  ifHalfArrow: boolean
}

const hasTexts = ({ waterFlowDir }: PipeSlopeParams) => !waterFlowDir
export const tellsSlope = (params: PipeSlopeParams) => hasTexts(params) && params.pipeLineSlope

export const pipeSlopeFields: readonly ParamField<PipeSlopeParams>[] = [
  {
    ...{ field: 'labelType', message: 'wsd.pipeslope.pipes', kind: 'select', default: '0' },
    options: ['0', '1'].map((value) => ({ value, message: `wsd.pipeslope.pipes.${value}` })),
  },
  yesNo('waterFlowDir', 'wsd.pipeslope.flowOnly'),
  { ...yesNo('arrowOnline', 'wsd.pipeslope.onPipe'), when: ({ waterFlowDir }) => waterFlowDir },
  { ...yesNo('pipeLineLen', 'wsd.waterPipe.pipeLength'), when: hasTexts },
  { ...yesNo('pipeLineSlope', 'wsd.pipeslope.slope'), default: true, when: hasTexts },
  { field: 'slope', message: 'wsd.pipeslope.value', kind: 'text', default: OWN_SLOPE, when: tellsSlope },
  {
    ...amount('LabelHeight', 'noun.property.textHeight', { default: 3.5, min: 0.5, max: 100, step: 0.5 }),
    when: hasTexts,
  },
  {
    ...amount('arrowLength', 'wsd.pipeslope.arrowLength', { default: 20, min: 1, max: 1000 }),
    when: ({ waterFlowDir, arrowOnline }) => !(waterFlowDir && arrowOnline),
  },
  amount('arrowSize', 'noun.arrowsSize', { default: 3, min: 0.1, max: 100, step: 0.5 }),
  yesNo('ifHalfArrow', 'wsd.pipeslope.halfArrow'),
]

/** Every run begins with single pipes, whatever was stored of the last one: a command hands this in as its `params`. */
export const slopeStart = { labelType: '0', changeKeys: [] } as const
export const startingSlope = (stored: Partial<PipeSlopeParams> = {}): PipeSlopeParams => ({
  ...defaultParams(pipeSlopeFields),
  ...stored,
  ...slopeStart,
})
