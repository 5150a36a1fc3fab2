/** Commands that other parts of the program start, or bring a panel for. */
export const CmdName = {
  BOX_SELECT_DRAG: 'boxSelectDrag',
  CREATE_ANNO: 'createAnnotation',
  CREATE_MULTITEXT: 'createMultiText',
  DATUM_IDENTIFIER: 'datumIdentifier',
  DESTROY: 'destroy',
  EDIT_ENTITY: 'editEntity',
  FORMAT_PAINTER: 'formatPainter',
  EDIT_BLOCK_IN_PLACE: 'editBlockInPlace',
  HATCH_EDIT: 'hatchEdit',
  INSERT_BLOCK: 'insertBlock',
  INSERT_HATCH: 'insertHatch',
  INSERT_TABLE: 'insertTable',
  MOVE_VERTEX: 'moveVertex',
  OPEN_LAYER: 'openLayer',
  PRINT: 'print',
  QUICK_SELECT: 'quickSelect',
  REF_CLOSE: 'refClose',
  RENAME_BLOCK: 'renameBlock',
  SELECT_ALL: 'selectAll',
  SWITCH_COMMAND_BAR: 'switchCommandBar',
} as const
/**
 * The union of the strings above, such as 'print' or 'undo'-free names only, under the same name
 * as the constant. It grows with each new entry; without `as const` it would widen to plain string
 * and accept misspelt names.
 */
export type CmdName = (typeof CmdName)[keyof typeof CmdName]
