/** What a placement jig is doing with its object; its tips follow it. */
export const CmdGeoOperateTypes = {
  Rotate: 'Rotate',
  TurnLeftOrRight: 'TurnLeftOrRight',
  TurnUpOrDown: 'TurnUpOrDown',
  ChangeAngleStageOne: 'ChangeAngleStageOne',
  ChangeAngleStageTwo: 'ChangeAngleStageTwo',
  ChangeBasePointStageOne: 'ChangeBasePointStageOne',
  ChangeBasePointStageTwo: 'ChangeBasePointStageTwo',
  MLeaderDrawRule: 'MLeaderDrawRule',
} as const
export type CmdGeoOperateTypes = keyof typeof CmdGeoOperateTypes

/** The keys under which dialogs and panels are registered. Both ways of writing are in use. */
export const DlgKeyEnum = {
  ARCH_SYMBOL_LIBRARY: 'archSymbolLibrary',
  TEXT_SEARCH: 'textSearch',
  RENAME_BLOCK: 'renameBlock',
  INSERT_FRAME: 'insert-frame',
  SELECT_FRAME: 'select-frame',
  CONTEXMENU: 'contextMenu',
  STACK_TEXT_EDITOR: 'stackTextEditor',
  GLYPH_TABLE_TEXT_EDITOR: 'glyphTableTextEditor',
  HAND_DRAW_COMMENT: 'handDrawComment',
  GENERATE_SEQUENCE: 'generateSequence',
  IPAD_DIALOG: 'ipad-dialog',
  FRAME_SETTING: 'frameSetting',
  MECHANICAL_LAYER_MANAGER: 'mechanicalLayerManager',
  CREATE_LAYER_STANDARD: 'createLayerStandard',
  LINE_TYPE_DIALOG: 'line-type-dialog',
  ALERT_DIALOG: 'alert-dialog',
  PAD_BOTTOM_VIEW: 'padBottomView',
  ANNOTATION_ATTRS_SETTING_VIEW: 'annotationAttrsSettingView',
  PAD_SETTING_DIALOG: 'pad-setting-dialog',
  PAD_CHANGE_END_DLG: 'pad-change-end-dlg',
  INSERT_OFFICIAL_STAMP: 'insertOfficialStamp',
  INSERT_SIGNATURE: 'insertSignature',
} as const
export type DlgKeyEnum = (typeof DlgKeyEnum)[keyof typeof DlgKeyEnum]

/** The same for dialogs that every discipline uses. */
export const WsdDlgNameEnum = {
  CONFIRM_DIALOG: 'confirm-dialog',
} as const
