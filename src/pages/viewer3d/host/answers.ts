import type { FileView } from '#viewer3d/viewer/fileView.ts'
import type { ViewerHost } from '#viewer3d/viewer/host.ts'
import { projectParts } from './projection/projectParts.ts'
import { sectionOf } from './section/sectionOf.ts'

/** What the viewer asks about its own model is answered by this page, from the triangles that are there. */
export const withAnswers = (host: ViewerHost, view: () => FileView): ViewerHost => ({
  ...host,
  getProfile: async (_file, plane) => sectionOf(view().sceneView, plane),
  getProjectionApi: async (solids, placements) => ({
    result: JSON.stringify(await projectParts(view().sceneView, solids, placements)),
  }),
})
