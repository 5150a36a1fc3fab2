import type { DbDrawing } from '#database/core/drawing/drawing.ts'

/** What the program knows of its library, and of single symbols in it. */

const folders: Readonly<Record<string, string>> = {
  c44a6f1328b63938aa71282857af8648: 'VALVE',
  '6298cb0f1b83a577796a1cef761faad5': 'EVALVE',
  '96cd5f3450b2842921b6845dac5cd084': '管道附件',
  '3c7cac3208de6f7302c0fa5c5c0bb19f': '给水附件',
  b54750bfa5bc8f4f6f14efb732288b4d: '排水附件',
  fe628d7b4d7bf262c2ff4c02463954f2: '消防附件',
  c831a8ad4a3d17a5b44cbfbf808f30e3: '其它设备',
  '022c11ea07d0331d4525bb4057aeae3c': '水处理设备',
  '917236deb7b7136044a5531e03c3e3c0': '水处理构筑',
}
/** In which a panel looks for something else in place of a symbol. One of somebody's own may lie anywhere. */
export const folderOf = (symbolId: string | undefined, drawing: DbDrawing): string | undefined =>
  folders[drawing.getSymbol(symbolId)?.attrs.parent ?? '']

const idsOf = (...hashes: string[]): ReadonlySet<string> => new Set(hashes.map((hash) => `s:29:${hash}`))

/** They stand on a pipe or hang from it, so they may as well stay upright in the drawing. The pipe runs on below them. */
const upright = idsOf(
  '46c09891913bea1dfb0da06384e7e3f8',
  '0ab3dab8ed9eaa5b8a7224d86d5fefbb',
  'b0ffd5c49b792216b42ba175f39ad614',
  'eee57e4d667720e3e7a559f7b4a64804',
  '8d60b282843c5afccb1a24c8642d339b',
  'bdf1e1010c00efae59087916564fe1dd',
  '8e2cc9e127d6b0206395f5e1ec28e636',
  '0ce687da220bdc5824dfd888614c4797',
)
const besidePipe = idsOf(
  'f3aaa754c0afdd06c5b143380666e969',
  '6ea1cedbfa7ef4c3c4aa6351cfd6d70b',
  'debaa351a648da66d5730a45d8c697ee',
  'df2e5f6e81ef4a4ceef980a17bcbfba9',
)

export const mayStandUpright = (symbolId = ''): boolean => upright.has(symbolId)
export const leavesPipeWhole = (symbolId = ''): boolean => upright.has(symbolId) || besidePipe.has(symbolId)
