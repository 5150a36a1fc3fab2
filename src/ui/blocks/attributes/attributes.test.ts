/*
 * Covers the plain functions behind the attribute dialogs: from form to record, and from record to
 * look and back. No dialog is rendered, and a bare object with `textStyles` stands for the
 * drawing.
 */
import { expect, test } from 'vitest'
import { parseFormat } from '#database/entities/annotation/template.ts'
import { lookOf, withLook } from './attributeLook.ts'
import { attributeRecord, newForm, valueOfName } from './newAttribute.ts'

// The spaces are trimmed but the capital is kept, and `Scale` still finds the key `scale`. A
// format that was entered wins over the mark, and "drawings" shows that the whole name is
// compared.
test('a name that the drawing knows stands for its value, however it is written', () => {
  const form = { ...newForm({ textStyles: [] }), name: ' Scale ' }
  expect(attributeRecord(form)).toMatchObject({ name: 'Scale', format: '<%=Scale=%>' })
  expect(attributeRecord({ ...form, format: '1:5' }).format).toBe('1:5')
  expect(attributeRecord({ ...form, name: 'Room' }).format).toBe('')
  expect(parseFormat('<%=Scale=%>', { scale: '1:50' })).toBe('1:50')
  expect(['drawing', 'standard', 'drawings'].map((name) => valueOfName(name, 'Plan'))).toEqual(['Plan', 'GB', ''])
})

// The second check proves that "5mm" stays text. An eighteenth of a half turn more or less would
// show: π/12 must read as exactly 15 degrees, which the rounding in `lookOf` allows.
test('only what is changed of a look is written', () => {
  const record = { fontSize: '5mm', alignment: 'start', verticalMode: 1, oblique: Math.PI / 12, name: 'a' }
  expect(lookOf(record)).toMatchObject({ fontSize: 5, oblique: 15, widthFactor: 1, isVisible: true })
  expect(withLook(record, { widthFactor: 0.7 })).toEqual({ ...record, widthFactor: 0.7 })
  const turned = withLook(record, { alignment: 'rightUp', oblique: 30 })
  expect(lookOf(turned)).toMatchObject({ alignment: 'rightUp', oblique: 30 })
})
