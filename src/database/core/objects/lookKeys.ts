/** Attributes that change how an entity looks or where it belongs, and not what it shows. */
export const lookKeys = [
  'layerId',
  'color',
  'lineType',
  'lineWeight',
  'lineTypeScale',
  'opacity',
  'visibility',
  'parent_id',
  'reactorIds',
] as const
