import { TypeEnum } from '../objectTypes.ts'

/**
 * Under which keys of the drawing's record a page gathers the objects that it has loaded, by type code. Everything else
 * is graphics and stands under `nestedEntities`.
 */
export const objectListKeys: Readonly<Record<number, string>> = {
  [TypeEnum.layer]: 'layers',
  [TypeEnum.layerGroup]: 'layerGroups',
  [TypeEnum.group]: 'groups',
  [TypeEnum.layout]: 'layouts',
  [TypeEnum.extract]: 'extracts',
  [TypeEnum.textStyle]: 'textStyles',
  [TypeEnum.dimensionStyle]: 'dimensionStyles',
  [TypeEnum.mLeaderStyle]: 'mLeaderStyles',
  [TypeEnum.tableStyle]: 'tableStyles',
  [TypeEnum.hatchPattern]: 'hatchPatterns',
  [TypeEnum.lineType]: 'lineTypes',
  [TypeEnum.plotSetting]: 'plotSettings',
  [TypeEnum.ucs]: 'UCSs',
  [TypeEnum.udo]: 'UDOs',
  [TypeEnum.sharedUdo]: 'sharedUDOs',
  [TypeEnum.dimAssoc]: 'dimAssocs',
}

/** What a stored drawing record never holds: a page would take it for the drawing's objects. */
export const gatheredKeys: ReadonlySet<string> = new Set([
  ...Object.values(objectListKeys),
  'nestedEntities',
  'sortEntTable',
  'matrices',
  'moves',
])
