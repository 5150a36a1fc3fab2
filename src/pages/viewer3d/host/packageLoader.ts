import { UserError } from '#common/program/notify.ts'
import type { ModelInfo, NativeContent, StructureNode } from '#common/protocol/models.ts'
import { unpackModel } from '#common/protocol/packedModels.ts'
import type { ViewerHost } from '#viewer3d/viewer/host.ts'
import { memoryApi } from './memoryApi.ts'

/** What the bytes of a file in a package mean. */
export const packageReaders = {
  json: <T>(bytes: ArrayBuffer): T => JSON.parse(new TextDecoder().decode(bytes)),
  bin: (bytes: ArrayBuffer) => new Uint8Array(bytes),
  blob: (bytes: ArrayBuffer) => new Blob([bytes]),
}

type PackageInfo = ModelInfo & { featureCommitted?: boolean }

/** Reads a model package that the desktop program has unpacked; `folder` is the address under which it serves it. */
export class Drawing3DLoader {
  constructor(private readonly folder: string) {}

  private async file(name: string): Promise<ArrayBuffer> {
    const answer = await fetch(`${this.folder.replace(/\/+$/, '')}/${name}`)
    if (!answer.ok) throw new Error(`The package has no ${name}`)
    return answer.arrayBuffer()
  }

  async fileInfo(): Promise<PackageInfo> {
    return packageReaders.json(await this.file('info.json'))
  }
  /** The triangles with their structure. */
  async tri(): Promise<NativeContent | undefined> {
    return unpackModel(packageReaders.bin(await this.file('tri.bin')))
  }
  async topology(): Promise<unknown> {
    return packageReaders.json(await this.file('topology.json'))
  }
  async partList(): Promise<unknown> {
    return packageReaders.json(await this.file('parts.json'))
  }
}

export interface FeatureData {
  features: { drawingId: string; edges: unknown[]; faces: unknown[]; features: unknown[]; facesMap: object }
  topoMesh: StructureNode
}

/** The feature record of a model whose features nobody has stored yet. */
export async function getFeatureData(loader: Drawing3DLoader): Promise<FeatureData | undefined> {
  const [info, content] = await Promise.all([loader.fileInfo(), loader.tri()])
  if (!content || info.featureCommitted) return undefined
  try {
    Object.assign(content, { data: await loader.topology(), partList: await loader.partList() })
  } catch (error) {
    // The model can be seen without its list of parts.
    console.error(error)
  }
  const features = { drawingId: info.id, edges: [], faces: [], features: [], facesMap: {} }
  return { features, topoMesh: content.structure }
}

/** A package needs no server and no account. Its folder lies where this page comes from. */
export async function openPackageHost(folder: string): Promise<ViewerHost> {
  const { origin, href } = new URL(folder, location.href)
  if (origin !== location.origin) throw new UserError('viewer3d.notLoaded')
  const loader = new Drawing3DLoader(href)
  // All of the model lies in the package, whatever its server had apart.
  const fileInfo = { ...(await loader.fileInfo()), lodUrl: undefined, measurementUrl: undefined }
  return { fileInfo, fileIds: [fileInfo.id], viewerApi: memoryApi(), getContent: () => loader.tri() }
}
