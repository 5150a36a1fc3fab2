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

/** Where print, library and title-block panels keep what the user chose last. */
export const LocalStorageKeys = {
  printDlgParams: 'printDlgParams',
  printNames: 'printNames',
  printName: 'printName',
  archSymbolTreeData: 'archSymbolTreeData',
  DimensionEditData: 'dimensionEditData',
  PreviewEditData: 'previewEditData',
  electricSymbolTreeData: 'electricSymbolTreeData',
  hvacSymbolTreeData: 'hvacSymbolTreeData',
  wsdSymbolTreeData: 'wsdSymbolTreeData',
  insertFrameMode: 'insertFrameMode',
  insertFrameLibProps: 'insertFrameLibProps',
  insertFrameFolderFrames: 'insertFrameFolderFrames',
  insertFrameRectProps: 'insertFrameRectProps',
  insertFrameSymbolTreeData: 'insertFrameSymbolTreeData',
  generateSequence: 'generateSequence',
} as const
