/*
 * Writes the camera to storage when the page is left and puts it back after a reload. Both ways
 * use the same key, made from the query of the address, so different models don't share a view.
 */
import { readLocal, sessionTexts, writeLocal } from '#common/page/storage.ts'
import type { FileView } from '#viewer3d/viewer/fileView.ts'

interface Kept {
  pos: number[]
  up: number[]
  tg: number[]
  zoom: number
}

const keyOf = ({ search }: Location) => `camera:${search}`

/** Whoever loads the page anew goes on looking from where he stood. */
export function returnCamera({ sceneView }: FileView, page = window): void {
  const [visit] = page.performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  const kept = readLocal<Kept | undefined>(keyOf(page.location), undefined, sessionTexts)
  // Coming by a link or going back starts with the usual view, even if a camera was kept.
  if (!kept || visit?.type !== 'reload') return
  // Cloning a vector at hand gives a new one to fill, and leaves the camera alone.
  const point = (numbers: number[]) => sceneView.camera.position.clone().fromArray(numbers)
  sceneView.moveTo({ pos: point(kept.pos), up: point(kept.up), tg: point(kept.tg), zoom: kept.zoom })
}

/** Until the answer is called. */
export function keepCamera(view: FileView, page = window): () => void {
  const keep = () => {
    // Before loading has finished the camera isn't worth keeping, and an earlier one stays stored.
    if (!view.fullLoad) return
    const { camera, controls } = view.sceneView
    const kept: Kept = {
      pos: camera.position.toArray(),
      up: camera.up.toArray(),
      tg: controls.target.toArray(),
      zoom: camera.zoom,
    }
    writeLocal(keyOf(page.location), kept, sessionTexts)
  }
  page.addEventListener('pagehide', keep)
  return () => page.removeEventListener('pagehide', keep)
}
