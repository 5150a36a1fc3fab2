import { formatMessage } from '#common/program/messages.ts'
import { ApiService } from '#database/api/apiService.ts'
import { kept } from '#database/library/kept.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { systemMarkOf } from '#database/entities/annotation/systemMarks.ts'
import { formatVar, getVariableByFormat } from '#database/entities/annotation/template.ts'
import type { DbFrame } from '#database/entities/block/reference.ts'
import { _getFrameAnnos, type FrameText, framesOf, spaceOf, spacesOf } from './frameTexts.ts'

/** How the drawing numbers of title blocks run. "keep" leaves them as they are. */
export const NumberRuleOptions = { keep: 'keep', increment: 'increment', decrease: 'decrease', same: 'same' } as const
export type NumberRule = keyof typeof NumberRuleOptions

export const OperateOption = { submit: 'submit' } as const

interface TextsOf<T> {
  /** Of the title block. */
  id: string
  annos: T[]
}
/** A text as it is edited for all selected title blocks at once. */
export interface EditedText extends FrameText {
  /** What it showed before. */
  shown: string
}

/** What the panel keeps, and the operations below work on. */
export interface LabelState {
  /** `names` are those that title blocks use for it. */
  projectInfoData: { name: string; names?: readonly string[]; content: string }[]
  /** Of the library. */
  folders: { id: string; label: string }[]
  operateFrames: { value: string; label: string }[]
  /** The chosen folder; all title blocks without one. */
  frameName: string
  rule: NumberRule
  prefix: string
  labelList: { label: string; id: string }[]
  showDataAnnos: TextsOf<FrameText>[]
  dataAnnos: EditedText[]
  oriDataAnnos: TextsOf<FrameText>[]
}
export const newLabelState = (): LabelState => ({
  ...{ projectInfoData: [], folders: [], operateFrames: [], frameName: '', rule: 'keep', prefix: '' },
  ...{ labelList: [], showDataAnnos: [], dataAnnos: [], oriDataAnnos: [] },
})

/** The attribute of the drawing number. */
export const NUMBER_NAME = '图号'
/** Stand in place of texts that differ from title block to title block. */
export const multipleContent = '<…>'
export const labelName = '<№>'

const projectRows: readonly [message: string, key: string, ...names: string[]][] = [
  ['arch.project.name', 'name', '工程名称', '项目名称'],
  ['arch.project.number', 'projectNumber', '工程编号', '项目编号'],
  ['arch.project.constructionUnit', 'constructionOrganization', '建设单位'],
  ['arch.project.type', 'projectType', '项目类型'],
  ['arch.project.ownerLiaisonPerson', 'clientContact', '业主联系人'],
  ['arch.project.contactNumber', 'clientContactInfo', '联系电话'],
  ['arch.project.address', 'projectLocation', '项目地址'],
]

/** What the server knows of the drawing's project. */
export async function getPropject(drawing: DbDrawing, state: LabelState): Promise<void> {
  const { id } = drawing.project
  const project = id && (await kept(`project.${id}`, () => ApiService.instance.getTeamProjectInfo(id)))
  if (!project) return
  const known: Record<string, unknown> = { ...JSON.parse(project.extraInfo || '{}'), name: project.name }
  state.projectInfoData = projectRows.map(([message, key, ...names]) => ({
    ...{ name: formatMessage(message), names },
    content: String(known[key] ?? ''),
  }))
}

export async function isCollaborateProject(drawing: DbDrawing): Promise<boolean> {
  const projects = await ApiService.instance.getAllCollaborateProjects()
  return (projects ?? []).some(({ projectId }) => projectId === drawing.project.id)
}

// ----- which title blocks -----

const folderOf = ({ symbol }: DbFrame, { folders }: LabelState) =>
  symbol?.attrs.organizationId ? folders.find(({ id }) => id === symbol.attrs.parent) : undefined

export const getUseFolders = (drawing: DbDrawing, state: LabelState): LabelState['folders'] => [
  ...new Set(framesOf(drawing).flatMap((frame) => folderOf(frame, state) ?? [])),
]

export function updateOperateFrames(drawing: DbDrawing, state: LabelState): void {
  state.operateFrames = getUseFolders(drawing, state).map(({ label }) => ({ value: label, label }))
  if (state.operateFrames.length) state.frameName = state.operateFrames[0].value
}

export const getCompanyFolderFrames = (drawing: DbDrawing, state: LabelState): DbFrame[] =>
  framesOf(drawing).filter((frame) => folderOf(frame, state)?.label === state.frameName)

/** From left to right; those above each other from the top to the bottom. */
export function sortFrames(frames: readonly DbFrame[]): DbFrame[] {
  const columns: DbFrame[][] = []
  for (const frame of [...frames].sort((a, b) => a.attrs.position.x - b.attrs.position.x)) {
    const column = columns.at(-1)
    if (column && Math.abs(frame.attrs.position.x - column[column.length - 1].attrs.position.x) < SAME_COLUMN)
      column.push(frame)
    else columns.push([frame])
  }
  return columns.flatMap((column) => column.sort((a, b) => b.attrs.position.y - a.attrs.position.y))
}
const SAME_COLUMN = 1e-3

/** Those of the model first, then sheet by sheet. */
export const inSheetOrder = (frames: readonly DbFrame[], drawing: DbDrawing): DbFrame[] =>
  spacesOf(drawing).flatMap((space) => sortFrames(frames.filter((frame) => spaceOf(frame, drawing) === space)))

const numberOf = (frame: DbFrame) => _getFrameAnnos(frame).find(({ name }) => name === NUMBER_NAME)?.value ?? ''

/** A drawing number for each title block, in their order. */
export function updateLabelList(frames: readonly DbFrame[], state: LabelState): void {
  const { rule, prefix } = state
  const written = (number: number) => [prefix, String(number).padStart(2, '0')].filter(Boolean).join('-')
  state.labelList = frames.map((frame, i) => {
    const { selId: id } = frame
    if (rule === 'keep') return { id, label: numberOf(frame) }
    if (rule === 'increment') return { id, label: written(i + 1) }
    return { id, label: rule === 'decrease' ? written(frames.length - i) : prefix }
  })
}

// ----- their texts -----

/** The texts of the selected title blocks as one list. */
export function updateDataAnnos(selected: readonly DbFrame[], state: LabelState, isLinked = true): void {
  const found = selected
    .map((frame) => ({ id: frame.selId, annos: _getFrameAnnos(frame) }))
    .filter(({ annos }) => annos.length)
  state.oriDataAnnos = found
  const shown = found.map(({ id, annos }) => state.showDataAnnos.find((one) => one.id === id)?.annos ?? annos)
  const [first = [], ...others] = shown
  state.dataAnnos = first.map((item) => {
    const { name } = item
    const isOther = (one: FrameText) => one.name === name && one.format !== item.format
    const differs = others.some((annos) => annos.some(isOther))
    const text = differs ? { format: multipleContent, value: multipleContent } : {}
    const row = isLinked
      ? state.projectInfoData.find((one) => one.content && (one.name === name || one.names?.includes(name)))
      : undefined
    const known = row && { format: row.content, value: row.content }
    const number = name === NUMBER_NAME ? { format: labelName, value: labelName } : {}
    return { ...item, ...text, shown: differs ? multipleContent : item.value, ...known, ...number }
  })
}

/** What each title block is to say, one list for each. Texts that nobody edited stay as they are stored. */
export function updateSubmitDataAnnos({
  dataAnnos,
  oriDataAnnos,
  labelList,
}: LabelState): Omit<FrameText, 'value'>[][] {
  const edited = dataAnnos.filter(({ value, shown }) => value !== multipleContent && value !== shown)
  return oriDataAnnos.map(({ id, annos }) =>
    annos.map(({ name, format }) => {
      const item = edited.find((one) => one.name === name)
      if (!item) return { name, format }
      if (item.value === labelName) {
        const label = labelList.find((one) => one.id === id)?.label
        // A number that the drawing works out itself goes on doing so when it isn't changed.
        const isKept = label === undefined || label === annos.find((one) => one.name === name)?.value
        return { name, format: isKept ? format : label }
      }
      const variable = getVariableByFormat(item.value)
      return { name, format: variable ? formatVar(systemMarkOf(name) ? name : variable) : item.value }
    }),
  )
}
