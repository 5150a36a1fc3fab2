/*
 * Describes the editable content of a roughness sign twice: as fields for the panel and as a short
 * list of prompt words. The words hold no state; they read the current values and report through
 * the callbacks they are given, so any jig that can change params and ask a question can use them.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import {
  MechSurfaceRoughnessBasicSymbol,
  MechSurfaceRoughnessOtherSymbol,
  MechSurfaceRoughnessTextureSymbol,
  type RoughnessData,
} from '#database/entities/roughness/geoRoughness.ts'
import { defaultRoughness } from '#database/entities/roughness/roughness.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import type { Question } from '../question.ts'

type Field = ParamField<RoughnessData>

/**
 * The value of an option is the key of the enum member, not what the member equals, and the same
 * key ends its message. A new member thus appears in the panel by itself but needs a text.
 */
const choice = (field: Field['field'], group: string, values: object): Field => ({
  field,
  message: `noun.surfaceRoughness.${field}`,
  kind: 'select',
  default: defaultRoughness[field],
  options: Object.keys(values).map((value) => ({ value, message: `noun.surfaceRoughness.${group}.${value}` })),
})
/**
 * Text fields start empty unless a value is given.
 */
const text = (field: Field['field'], value = ''): Field => ({
  field,
  message: `noun.surfaceRoughness.${field}`,
  kind: 'text',
  default: value,
})

/** The content of a symbol, as its panel asks for it. */
export const roughnessFields: readonly Field[] = [
  choice('basicSymbol', 'basic', MechSurfaceRoughnessBasicSymbol),
  choice('otherSymbol', 'other', MechSurfaceRoughnessOtherSymbol),
  text('requiredValue', 'Ra 3.2'),
  choice('textureSymbol', 'texture', MechSurfaceRoughnessTextureSymbol),
  text('textureValue'),
  text('processingMethod'),
  text('processingMargin'),
  text('minimumValue'),
  text('maximumValue'),
  { field: 'isLeaderType', message: 'cmd.roughness.withLeader', kind: 'switch', default: false },
]

/** The main values at the command line. */
export function roughnessWords(
  { requiredValue, basicSymbol }: RoughnessData,
  change: (changes: Partial<RoughnessData>) => void,
  ask: (question: Question) => void,
): Keyword[] {
  const signs = Object.keys(MechSurfaceRoughnessBasicSymbol) as RoughnessData['basicSymbol'][]
  // The next sign in the order of the enum, starting over after the last: of three signs, index 2
  // gives 3 % 3 = 0. An unknown sign has index -1 and so leads to the first.
  const next = signs[(signs.indexOf(basicSymbol) + 1) % signs.length]
  const take = (value: string) => change({ requiredValue: value })
  return [
    {
      intlId: 'noun.surfaceRoughness.requiredValue',
      abbreviation: 'V',
      // The current value goes along as the one to show, and the answer changes requiredValue
      // alone.
      handle: () => ask({ ask: 'cmd.roughness.value', present: requiredValue, take }),
    },
    {
      intlId: `noun.surfaceRoughness.basic.${next}`,
      abbreviation: 'B',
      // Uses the sign worked out when the words were built, so the list has to be built again
      // before the word can step further.
      handle: () => change({ basicSymbol: next }),
    },
  ]
}
