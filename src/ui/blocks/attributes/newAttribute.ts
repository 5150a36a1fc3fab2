import { ColorMethod } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { systemMarkOf } from '#database/entities/annotation/systemMarks.ts'
import { formatVar } from '#database/entities/annotation/template.ts'
import type { Alignment } from '#database/entities/text/delta.ts'

/** What is said of a new attribute of a block. */
export interface AttributeForm {
  name: string
  /** The value with which every insertion begins. */
  format: string
  color: string
  fontSize: number
  alignment: Alignment
  lockPosition: boolean
  isVisible: boolean
  textStyleId: string
}

export const newForm = ({ textStyles }: Pick<DbDrawing, 'textStyles'>): AttributeForm => ({
  name: '',
  format: '',
  color: ColorMethod.ByLayer,
  fontSize: 15,
  alignment: 'middle',
  lockPosition: false,
  isVisible: true,
  textStyleId: (textStyles.find(({ attrs }) => attrs.standard) ?? textStyles[0])?.selId ?? '',
})

/** Some names have a value of their own. */
export const valueOfName = (name: string, drawingName = ''): string =>
  name === 'drawing' ? drawingName : name === 'standard' ? 'GB' : ''

/** An empty one that is called like something the drawing knows is filled in by the drawing. */
export const attributeRecord = (form: AttributeForm): ObjectAttrs => {
  const name = form.name.trim()
  return { ...form, name, format: form.format || (systemMarkOf(name) ? formatVar(name) : '') }
}
