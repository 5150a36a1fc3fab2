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
  VOICE_COMMENT: 'voiceComment',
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

/** Keys under which panels of the editor page are opened. */
export const WsdDlgKeyEnum = {
  ADD_HATCH_PANEL: 'ADD_HATCH_PANEL',
  EDIT_HATCH_PANEL: 'EDIT_HATCH_PANEL',
  UPLOAD_IMAGE_LOADING: 'UPLOAD_IMAGE_LOADING',
  LI_LIST_PANEL: 'LI_LIST_PANEL',
  FILES_BATCH_PROCESSING_PANEL: 'FILES_BATCH_PROCESSING_PANEL',
  POINT_WISE_PANEL: 'POINT_WISE_PANEL',
  PROPERTY_PANEL: 'property-view',
} as const
