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
