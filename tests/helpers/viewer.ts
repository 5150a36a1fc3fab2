/*
 * Turns a sample's name, a solid model or ready content into an initialised view for tests without
 * a browser page. The content reaches the view through a host whose server calls answer with fixed
 * values, and a test can replace parts of that host.
 */
import type { ModelInfo } from '#common/protocol/models.ts'
import type { SolidModel } from '#common/protocol/solids.ts'
import { sampleModels } from '#server/sample/solids/index.ts'
import { solidContent } from '#viewer3d/model/solidContent.ts'
import type { ToolFeature } from '#viewer3d/viewer/feature.ts'
import { FileView } from '#viewer3d/viewer/fileView.ts'
import type { ModelContent, ViewerApi, ViewerHost } from '#viewer3d/viewer/host.ts'

export const modelInfo: ModelInfo = { id: '3:test', name: 'Test', kind: 'solid', size: 0 }

/** A server that keeps nothing. */
const answer = async (result: unknown) => ({ data: { result } }) as never
export const emptyViewerApi: ViewerApi = {
  getBin: async () => new ArrayBuffer(0),
  getReferenceObjData: () => answer([]),
  // Adding twice gives '1' both times, so a test that tells entries apart needs its own viewerApi.
  addReferenceObjData: () => answer('1'),
  updateReferenceObjData: () => answer(true),
  delReferenceObjData: () => answer(true),
  getReferenceCSData: () => answer([]),
  addReferenceCSData: () => answer('1'),
  updateReferenceCSData: () => answer(true),
  delReferenceCSData: () => answer(true),
}

/** A viewer without a canvas, 800 × 600, with a sample ("Fitting", "Box" …) or other content in it. */
export async function openTestView(
  model: string | SolidModel | ModelContent,
  features: readonly ToolFeature[] = [],
  host: Partial<ViewerHost> = {},
): Promise<FileView> {
  // An unknown sample name rejects here, before a view exists.
  const solid = typeof model === 'string' ? sampleModels[model]() : model
  // Only a SolidModel has a topology; other content passes unchanged.
  const content = 'topology' in solid ? solidContent(solid) : solid
  // As host is spread last, its viewerApi replaces the whole default, not single methods.
  const view = new FileView(
    { getContent: async () => content, fileInfo: modelInfo, viewerApi: emptyViewerApi, ...host },
    { width: 800, height: 600 },
    features,
  )
  await view.init()
  return view
}
