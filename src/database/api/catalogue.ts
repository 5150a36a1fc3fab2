/*
 * Describes single requests as table rows: each function turns its arguments into a Request, built
 * from a shared endpoint record, from a path put together by below, or by handing on to a row of
 * operations. An optional mapper in a row picks the part of the answer that the caller gets, and
 * the silent option leaves the report of a failure to that caller. The rows are then joined with
 * those of operations into one table, and the types at the end derive from it the
 * promise-returning methods that callers see. A new row therefore needs no second declaration, but
 * it has to return a Request.
 */
import { approvalEndpoints, type ApprovalStart } from '#common/protocol/approvals.ts'
import { commentEndpoints, type CommentRecord } from '#common/protocol/comments.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { ductSettingEndpoints } from '#common/protocol/ductSetting.ts'
import { libraryEndpoints } from '#common/protocol/library.ts'
import {
  extractionEndpoints,
  type KeySymbolLevel,
  type SheetSetting,
  type SizeTemplate,
  type ToleranceRecord,
} from '#common/protocol/extraction.ts'
import { pictureEndpoints } from '#common/protocol/pictures.ts'
import { projectEndpoints } from '#common/protocol/projects.ts'
import { referenceEndpoints } from '#common/protocol/references.ts'
import { settingEndpoints } from '#common/protocol/settings.ts'
import { type LayerStandardItem, type PermissionType, standardEndpoints } from '#common/protocol/standards.ts'
import { versionEndpoints } from '#common/protocol/versions.ts'
import { ExportDrawingFileType, type ExportResult, operations } from './operations.ts'
import { get, post, put, remove, type Request, resultOf, shared } from './request.ts'

/**
 * Operations of the services around drawings: projects, versions, approvals, libraries, templates. The server that
 * comes with the program offers few of them yet.
 */

const PROJECTS = 'api/project-management/v1'
/**
 * This goes to below as the first part, which stays as it is. Given as a later part, its slashes
 * would be encoded to %2F and the address would no longer match.
 */
const DRAWINGS = 'api/drawingHub/v1.0'
const CONTENT = 'api/contentHub/v1.0'

/**
 * Accepts whatever keys a caller gives, so the compiler checks no field names in the rows that use
 * it.
 */
type Fields = Record<string, unknown>
/**
 * Unwraps answers that carry their content in a result field. R is inferred from the endpoint's
 * answer, so a row using this promises the inner value and not the envelope. An answer that is
 * null or undefined makes the destructuring throw.
 */
const resultIn = <R>({ result }: { result: R }): R => result

/** An address below one of the services; every part after the first is encoded. */
const below = (service: string, ...parts: string[]): string =>
  [service, ...parts.map((part) => encodeURIComponent(part))].join('/')

/**
 * All rows about export progress come through here, so they agree on one shape of answer. The
 * answer's path is taken as file, since path already names the address that is asked, and it gets
 * its old name back in the result. Other fields of the answer are dropped.
 */
const exportStatus = (path: string, version?: string): Request<ExportResult> =>
  get(path, { version }, ({ status, target, path: file }) => ({ status, target, path: file }))

/** Whoever sends it tells what went wrong. */
const silent = { settings: { silent: true } }

/**
 * It has no type annotation on purpose: Operations reads the parameters and the result of each row
 * from what the compiler infers here. Declaring it as a general record would lose the row names
 * and their types.
 */
const catalogue = {
  // ----- whether an export is ready -----

  getPdfRegionExportStatus: (target: string) =>
    exportStatus(below('uie/api/v1.0/sdk/pdf/export/region/status', target)),
  getPngExportStatus: (target: string) => exportStatus(below('api/v1.0/thumbnail/hd/png/status', target)),
  getSvgExportStatus: (target: string) => exportStatus(below('api/v1.0/thumbnail/hd/svg/status', target)),
  getVmdExportStatus: (target: string) => exportStatus(below('uie/api/v1.0/vmd/export/status', target)),
  // Archives and DXF files are asked for under dwg, while another type is itself the path segment.
  // With type zip and target "a/b" the address becomes uie/api/v1.0/sdk/dwg/export/status/a%2Fb.
  // This is the one status row that passes a version on.
  getDwgOrPdfExportStatus: (type: ExportDrawingFileType, target: string, version?: string) => {
    const kind = type === ExportDrawingFileType.zip || type === ExportDrawingFileType.dxf ? 'dwg' : type
    return exportStatus(below('uie/api/v1.0/sdk', kind, 'export', 'status', target), version)
  },

  // ----- drawings and their versions -----

  queryDrawingStatus: (drawingId: string) =>
    shared(drawingEndpoints.importStatus, { path: { id: drawingId } }, ({ status }) => status),
  // The undefined keeps the mapper's place empty, so that silent lands among the options. Left
  // out, silent would be taken for the mapper; the same holds for the other rows written this way.
  getDrawingThumbnail: (drawingId: string, isLarge?: boolean) =>
    shared(pictureEndpoints.thumbnail, { path: { id: drawingId }, query: { isLarge } }, undefined, silent),
  getDrawingAttr: (drawingId: string, name: string) =>
    shared(referenceEndpoints.drawingAttr, { path: { id: drawingId, name } }),
  /** Also of one that is gone, so whoever asks expects a refusal. */
  getExternalReference: (id: string) => shared(referenceEndpoints.referenced, { path: { id } }, undefined, silent),
  drawingXrefInformation: (drawingId: string) => shared(referenceEndpoints.referring, { path: { id: drawingId } }),
  getVersions: (drawingId: string) => shared(versionEndpoints.versions, { path: { id: drawingId }, query: {} }),
  // Asks the same endpoint as getVersions, and only the all flag tells the two requests apart.
  getAllVersions: (drawingId: string) =>
    shared(versionEndpoints.versions, { path: { id: drawingId }, query: { all: true } }),
  createHistoryVersion: (drawingId: string, record: { name: string; description?: string }) =>
    shared(versionEndpoints.createVersion, { path: { id: drawingId }, body: record }, undefined, silent),
  deleteHistoryVersion: (drawingId: string, version: string) =>
    shared(versionEndpoints.deleteVersion, { path: { id: drawingId, version } }, undefined, silent),
  // The path says which version of which drawing is meant, and the session travels in the body.
  restoreVersion: (drawingId: string, version: string, sessionId: string) =>
    shared(
      versionEndpoints.restoreVersion,
      { path: { id: drawingId, version }, body: { sessionId } },
      undefined,
      silent,
    ),
  // The first two arguments name the source and go into the path; the last two describe the target
  // and go into the body. All four are plain strings, so the compiler does not notice when two are
  // swapped.
  saveAsVersion: (drawingId: string, version: string, targetId: string, name: string) =>
    shared(
      versionEndpoints.saveAsVersion,
      { path: { id: drawingId, version }, body: { targetId, name } },
      undefined,
      silent,
    ),

  // ----- projects and folders -----

  getContentByFolderId: (folderId: string) => shared(projectEndpoints.folderContent, { path: { id: folderId } }),
  getFolderDrawings: (folderId: string) => shared(projectEndpoints.folderDrawings, { path: { id: folderId } }),
  getProjectStructure: (projectId: string) =>
    shared(projectEndpoints.projectStructure, { path: { id: projectId } }, resultIn),
  // The body is the bare list of identifiers, without an object around it.
  getParentsStructure: (ids: string[]) => shared(projectEndpoints.resourceParents, { body: ids }, resultIn),
  getAllCollaborateProjects: () => shared(projectEndpoints.approvedProjects, {}, resultIn),
  getTeamProjectInfo: (projectId: string) =>
    shared(projectEndpoints.projectTeam, { path: { id: projectId } }, resultIn, silent),

  // ----- approvals and comments -----

  getApprovalModels: () => shared(approvalEndpoints.approvalModels, {}, resultIn),
  getApprovalTodoCount: () => shared(approvalEndpoints.approvalCount, {}, resultIn),
  getMyApprovals: (query: { pageNo: number; pageSize: number }) =>
    shared(approvalEndpoints.approvals, { query }, resultIn),
  // The drawing is named by the path alone, so start holds just what the approval itself needs.
  startApproval: (drawingId: string, start: ApprovalStart) =>
    shared(approvalEndpoints.startApproval, { path: { id: drawingId }, body: start }, undefined, silent),
  /** Whoever sends it tells what went wrong, since what was drawn is still there. */
  createComment: (record: CommentRecord, sessionId?: string) =>
    shared(commentEndpoints.createComment, { query: { sessionId }, body: record }, undefined, {
      settings: { silent: true },
    }),
  updateCommentReadStatus: (drawingId: string) => shared(commentEndpoints.readAllComments, { path: { id: drawingId } }),
  // Here post takes two more arguments between the body and the options, where get has only the
  // mapper after its query. That is why two undefined stand before silent, and why
  // GetSignatureFromOBS puts an empty object before its mapper.
  checkVisitorDuplication: (record: { drawing_id: string; display_name: string }) =>
    post(below(DRAWINGS, 'comment', 'visitor'), record, undefined, undefined, silent),

  // ----- settings and plot styles -----

  getSystemSetting: () => shared(settingEndpoints.systemSetting, {}, resultIn),
  // The three texts are told apart by position only: left, right, then top. The body names them,
  // so their order matters just at the call.
  updateCustomTool: (left: string, right: string, top: string) =>
    shared(settingEndpoints.setToolbars, { body: { left, right, top } }, undefined, silent),
  /** Whose settings they are is said by the session. What can't be sent now is sent later, without a word. */
  getUserSetting2d: () => shared(settingEndpoints.userSettings, {}, resultIn, silent),
  // A new setting is named by its type, while updateUserSetting2d needs the id of an existing one.
  // In both, settingInfo is already text, so the caller turns its object into a string first.
  addUserSetting2d: (type: string, settingInfo: string) =>
    shared(settingEndpoints.addUserSetting, { body: { type, settingInfo } }, resultIn, silent),
  updateUserSetting2d: (id: string, settingInfo: string) =>
    shared(settingEndpoints.updateUserSetting, { path: { id }, body: { settingInfo } }, resultIn, silent),
  /** The drawing has its own one already, so nobody needs to hear of a failure. */
  getUserDuctSetting: () => shared(ductSettingEndpoints.ductSetting, {}, undefined, silent),
  setUserDuctSetting: (ductSetting: string) =>
    shared(ductSettingEndpoints.setDuctSetting, { body: { ductSetting } }, undefined, silent),
  getPrintStyle: (id: string) => get(below('uie/api/v1.0/plotstyle', id), {}, resultOf),
  // The record may hold anything, so a misspelled field passes the compiler and goes out as it is.
  updatePrintStyle: (id: string, record: Fields) => put(below('uie/api/v1.0/plotstyle', id), record),

  // ----- layer standards -----

  /** Whose they are is said by the session. */
  getLayerStandardList: (module?: number) => shared(standardEndpoints.layerStandards, { query: { module } }),
  getLayerStandardById: (id: string) => shared(standardEndpoints.layerStandard, { path: { id } }),
  updateLayerStandard: (id: string, items: LayerStandardItem[]) =>
    shared(standardEndpoints.updateLayerStandard, { path: { id }, body: { items } }, undefined, silent),
  cloneLayerStandard: (source: string, name: string, type?: PermissionType) =>
    shared(standardEndpoints.copyLayerStandard, { body: { source, name, type } }, undefined, silent),

  // ----- the library -----

  getSymbolIdsByType: (symbolType: string) =>
    shared(libraryEndpoints.symbolIds, { query: { symbolType } }, undefined, silent),
  getDoors: () => shared(libraryEndpoints.doors, {}, undefined, silent),
  getWindows: () => shared(libraryEndpoints.windows, {}, undefined, silent),
  // Reading, adding and removing favourites share one address and differ in the helper that sends
  // them. Only the reading is silent.
  getFavorites: (query: Fields) => get(below(CONTENT, 'favorites'), query, undefined, silent),
  addFavorites: (record: unknown) => post(below(CONTENT, 'favorites'), record),
  deleteFavorites: (record: unknown) => remove(below(CONTENT, 'favorites'), record),
  // Standard folders belong to nobody, so no owner is sent. The next two rows ask the same
  // operation with isStd false and exactly one owner, either a user or an organisation.
  getSystemHavcPrimitiveFolder: () => operations.getArchPrimitiveFolder({ major: 'hvac', isStd: true }),
  getPersonalHavcPrimitiveFolder: (userId: string) =>
    operations.getArchPrimitiveFolder({ major: 'hvac', isStd: false, userId }),
  getOrganizationHavcPrimitiveFolder: (organizationId: string) =>
    operations.getArchPrimitiveFolder({ major: 'hvac', isStd: false, organizationId }),
  // Fixes the major, so that callers pass only the folder. The wsd rows further down do the same
  // with their own major, and a new discipline can follow this pattern.
  getHavcPrimitiveFoldersInFolder: (folderId: string) => operations.getPrimitiveFoldersInFolder(folderId, 'hvac'),
  getHavcPrimitiveInFolder: (folderId: string) => operations.getPrimitiveInFolder(folderId, 'hvac'),
  // The name is required; the index signature lets further fields through unchecked.
  createHavcFolder: (record: { name: string; [key: string]: unknown }) => post(below(CONTENT, 'havc-folder'), record),
  getSystemWsdPrimitiveFolder: () => operations.getArchPrimitiveFolder({ major: 'wsd', isStd: true }),
  getWsdPrimitiveFoldersInFolder: (folderId: string) => operations.getPrimitiveFoldersInFolder(folderId, 'wsd'),
  getWsdPrimitiveInFolder: (folderId: string) => operations.getPrimitiveInFolder(folderId, 'wsd'),
  // Their callers have always asked the one for a user and the other for an organisation.
  getCompanyElectricPrimitiveFolder: (userId: string) =>
    operations.getArchPrimitiveFolder({ major: 'electric', isStd: false, userId }),
  getPrivateElectricPrimitiveFolder: (organizationId: string) =>
    operations.getArchPrimitiveFolder({ major: 'electric', isStd: false, organizationId }),

  /** Whose they are is said by the session. */
  getKeySymbolLevel: () => shared(extractionEndpoints.keySymbolLevels, {}),
  // New levels are given by name only, whereas renaming takes whole KeySymbolLevel records.
  addKeySymbolLevel: (levels: { name: string }[]) => shared(extractionEndpoints.addKeySymbolLevels, { body: levels }),
  updateKeySymbolLevelsName: (levels: KeySymbolLevel[]) =>
    shared(extractionEndpoints.renameKeySymbolLevels, { body: levels }, resultIn),
  // The identifiers are those of levels here and those of symbols in the next row. Both take a
  // list of strings, so the compiler accepts one in place of the other.
  deleteKeySymbolLevel: (ids: string[]) => shared(extractionEndpoints.deleteKeySymbolLevels, { body: ids }, resultIn),
  deleteKeySymbols: (ids: string[]) => shared(extractionEndpoints.deleteKeySymbols, { body: ids }, resultIn),

  // ----- tolerance templates and size spreadsheets -----

  getToleranceTemplatesByUserId: () => shared(extractionEndpoints.toleranceTemplates, {}),
  getAllToleranceByTemplateId: (id: string) => shared(extractionEndpoints.toleranceRows, { path: { id } }),
  saveToleranceTemplate: (rows: ToleranceRecord[]) => shared(extractionEndpoints.saveToleranceTemplate, { body: rows }),
  deleteToleranceTemplate: (id: string) => shared(extractionEndpoints.deleteToleranceTemplate, { path: { id } }),
  // The query spells the flag is_company, as the endpoint expects it, while callers use the
  // camel-case name.
  getSizeTemplate: (isCompany: boolean) =>
    shared(extractionEndpoints.sizeTemplates, { query: { is_company: isCompany } }, resultIn),
  // The type asks for the id and the info alone, so a caller needs no complete template to change
  // one.
  updateSizeTemplate: (record: Pick<SizeTemplate, 'id' | 'info'>) =>
    shared(extractionEndpoints.updateSizeTemplate, { body: record }),
  deleteSizeTemplate: (id: string) => shared(extractionEndpoints.deleteSizeTemplate, { path: { id } }, resultIn),
  // The answer is a spreadsheet file, so the response type must be set to blob for the bytes to
  // arrive as such. The cast only informs the compiler and checks nothing at run time; the two
  // belong together and should change together.
  exportExcelByRule: (rule: { templatePath: string; sheetSettings: SheetSetting[] }) =>
    shared(extractionEndpoints.exportExcelByRule, { body: rule }, (file) => file as Blob, {
      settings: { responseType: 'blob' },
    }),
  getSizeExtractionSetting: () => get(below(PROJECTS, 'size-extraction-setting'), {}, resultOf),
  GetSignatureFromOBS: (files: { path: string }[]) =>
    post('api/fileManagerHub/v1.0/obs/signature', files, {}, resultOf),
}

/** The whole table: the client offers each row under its own name. */
export const allOperations = { ...operations, ...catalogue }

/**
 * Covers the rows of both tables. The catalogue is spread last, so its row would win if both used
 * the same name.
 */
export type OperationName = keyof typeof allOperations
/**
 * Keeps the parameters of each row and promises the R of the Request that it returns:
 * queryDrawingStatus becomes a method from a drawing identifier to a promise of the status. A row
 * that returns something else yields Promise<never>, which shows up only where its result is used.
 */
export type Operations = {
  [N in OperationName]: (
    ...input: Parameters<(typeof allOperations)[N]>
  ) => Promise<ReturnType<(typeof allOperations)[N]> extends Request<infer R> ? R : never>
}
