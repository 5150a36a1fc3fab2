import type { Resource } from '#common/protocol/projects.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DialogPort } from '#editor/ports.ts'
import { parseTypeById } from '#ui/files/projects/nodes.ts'
import type { FolderChoice } from '../../objects/frame/params.ts'
import { StructureDlgKeyEnum } from '../../names.ts'

/** Lets the user choose a place on the server; nothing when he leaves. */
export function selectDirectory(dialogs: DialogPort): Promise<FolderChoice | undefined> {
  return new Promise((resolve) => {
    let chosen: FolderChoice | undefined
    const inputs = { mode: 'select', titleIntlId: 'structure.calculationFile.selectFolder' }
    dialogs.showDialog(StructureDlgKeyEnum.SELECT_DIRECTORY, inputs, (event, data) => {
      const [folder] = event === 'confirm' ? (data as Resource[]) : []
      if (folder) chosen = { label: folder.name, value: folder.id }
      if (event === 'closed') resolve(chosen)
    })
  })
}

/** What one may read there. */
export async function drawingsIn(folderId: string): Promise<Resource[]> {
  const { instance: api } = ApiService
  if (parseTypeById(folderId) === 'project') return (await api.getProjectStructure(folderId)).drawings
  return api.getFolderDrawings(folderId)
}

/** Where a drawing lies: its folder, or its project where it has none. */
export async function folderOf(drawingId: string): Promise<FolderChoice | undefined> {
  const [parents] = await ApiService.instance.getParentsStructure([drawingId])
  const place = parents?.folders.at(-1) ?? parents?.project
  return place && { label: place.name, value: place.id }
}
