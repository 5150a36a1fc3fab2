import type { ParamField } from '#common/program/paramFields.ts'
import { isTurning } from '../../objects/annotation/interView/cutPath.ts'
import { FrameTypeEnum } from '../../objects/annotation/pointingIndex/frame.ts'
import { TextLocateEnum } from '../../objects/annotation/method/rows.ts'
import { ArrowDimensionAlignment } from '../../objects/stairs/arrow/arrowDimension.ts'
import {
  alignmentField,
  arrowFields,
  heightField,
  numberField,
  numberStyleField,
  plainField,
  textField,
  textStyleField,
} from './fields.ts'

/** What a mark says and looks like: asked while it is drawn, and again when it is changed. */
type Looks = readonly ParamField<any>[]

const styleField = (field: string, message: string): ParamField<any> => ({ ...textStyleField, field, message })
const choices = (prefix: string, values: readonly string[]) =>
  values.map((value) => ({ value, message: `${prefix}.${value}` }))

export const leadLooks: Looks = [
  textField('upText', 'arch.mark.upText'),
  textField('downText', 'arch.mark.downText'),
  textStyleField,
  heightField(),
  alignmentField,
  ...arrowFields,
]

export const arrowLooks: Looks = [
  ...leadLooks.slice(0, 4),
  {
    ...alignmentField,
    default: ArrowDimensionAlignment.LINE_MIDDLE_DOUBLE_TEXT,
    options: [
      { value: ArrowDimensionAlignment.LINE_START_DOUBLE_TEXT, message: 'arch.mark.start' },
      { value: ArrowDimensionAlignment.LINE_MIDDLE_DOUBLE_TEXT, message: 'arch.mark.middle' },
      { value: ArrowDimensionAlignment.LINE_END_DOUBLE_TEXT, message: 'arch.mark.atEnd' },
    ],
  },
  ...arrowFields,
]

export const methodLooks: Looks = [
  { field: 'textContent', message: 'arch.methodDimension.rows', kind: 'signedRows', default: '' },
  textStyleField,
  heightField('textHeight'),
  {
    ...{ field: 'textLocate', message: 'arch.mark.alignment', kind: 'select', default: TextLocateEnum.textOnEnd },
    options: Object.entries(TextLocateEnum).map(([name, value]) => ({
      value,
      message: `arch.methodDimension.${name}`,
    })),
  },
]

const showsScale = ({ scaleVisible }: { scaleVisible: boolean }) => scaleVisible
export const titleLooks: Looks = [
  textField('graphText', 'arch.graph.title'),
  heightField('graphHeight', 'arch.graph.titleHeight', 7),
  styleField('graphTextStyleId', 'arch.graphDimension.titleStyle'),
  { field: 'scaleVisible', message: 'arch.graph.scaleVisible', kind: 'switch', default: true },
  { ...plainField('scaleText', 'arch.graph.scale', '1:100'), when: showsScale },
  { ...heightField('scaleHeight', 'arch.graph.scaleHeight', 5), when: showsScale },
  { ...styleField('scaleTextStyleId', 'arch.graphDimension.scaleStyle'), when: showsScale },
  {
    ...{ field: 'type', message: 'arch.graph.underline', kind: 'select', default: 'traditional' },
    options: choices('arch.graph', ['traditional', 'national']),
  },
]

const onExtension = {
  ...{ field: 'textOnExtendedLine', message: 'arch.index.onExtension', kind: 'switch', default: false },
} as const
const indexNumbers = [
  plainField('indexSerialNum', 'arch.index.number', '1'),
  plainField('indexGraphNum', 'arch.index.sheet', '-'),
  numberStyleField,
]

export const cutIndexLooks: Looks = [
  ...indexNumbers,
  textField('topCutText', 'arch.mark.upText'),
  textField('bottomCutText', 'arch.mark.downText'),
  styleField('cutTextStyleId', 'word.textStyle'),
  heightField('cutFontHeight'),
  alignmentField,
  onExtension,
]

interface Framed {
  indexFrameType: number
}
export const hasFrame = ({ indexFrameType }: Framed): boolean => indexFrameType !== FrameTypeEnum.none
export const pointingIndexLooks: Looks = [
  ...indexNumbers,
  textField('topText', 'arch.mark.upText'),
  textField('downText', 'arch.mark.downText'),
  styleField('dimensionTextStyleId', 'word.textStyle'),
  heightField('dimensionHeight'),
  {
    ...{ field: 'alignment', message: 'arch.mark.alignment', kind: 'select', default: 0 },
    options: ['start', 'middle', 'atEnd'].map((name, value) => ({ value, message: `arch.mark.${name}` })),
  },
  onExtension,
]
export const frameLooks: Looks = [
  {
    ...{ field: 'indexFrameLineType', message: 'arch.pointingIndex.indexBoxLineType', kind: 'line-type' },
    ...{ default: 'ByLayer', when: hasFrame },
  },
  { ...numberField('indexFrameLineWidth', 'arch.index.frameWidth', 0), when: hasFrame },
  {
    ...numberField('indexFrameChamfer', 'arch.index.frameChamfer', 200),
    when: ({ indexFrameType }: Framed) => indexFrameType === FrameTypeEnum.rounded,
  },
]

/** Of the mark of a section. */
export const cutSymbolLooks: Looks = [
  {
    ...{ field: 'cutIndexType', message: 'arch.cutIndexSymbol.style', kind: 'select', default: 0 },
    options: ['national', 'international'].map((name, value) => ({ value, message: `arch.cutIndexSymbol.${name}` })),
  },
  plainField('cutIndexNumber', 'arch.index.serialNumber', '1'),
  styleField('numberStyleId', 'word.textStyle'),
  heightField('numberWordHeight', undefined, 5),
  { field: 'useCutIndexImage', message: 'arch.cutIndexSymbol.useImage', kind: 'switch', default: false },
  {
    ...plainField('cutIndexImageContent', 'arch.index.sheetNumber', 'A01'),
    when: ({ useCutIndexImage }: { useCutIndexImage: boolean }) => useCutIndexImage,
  },
  {
    ...{ field: 'cornerAddNumber', message: 'arch.cutIndexSymbol.corners', kind: 'switch', default: false },
    when: ({ cutIndexStyle }: { cutIndexStyle: number }) => isTurning(cutIndexStyle),
  },
]
