/*
 * Joins the separate tool features into the one set of features, toolbar items and texts that the
 * viewer page works with. gatherTools finds the features by their folders, and joinFeatures merges
 * them.
 */
import type { Texts } from '#common/feature.ts'
import type { ToolBarItem, ToolFeature } from '#viewer3d/viewer/feature.ts'
import { viewerMessages } from '#viewer3d/viewer/messages.ts'
import { pageMessages } from './messages.ts'

export interface GatheredTools {
  features: readonly ToolFeature[]
  toolbar: Readonly<Record<string, ToolBarItem>>
  messages: Readonly<Record<string, Texts>>
}

/**
 * No order counts as 0. The sort is stable, so equals stay in the order of their features.
 */
const byOrder = (a: { order?: number }, b: { order?: number }) => (a.order ?? 0) - (b.order ?? 0)

/** One toolbar and one table of texts. Features that add sub-items to one item share it. */
export function joinFeatures(features: readonly ToolFeature[]): GatheredTools {
  const items = new Map<string, ToolBarItem>()
  for (const [key, item] of features.flatMap(({ toolbar = {} }) => Object.entries(toolbar))) {
    const known = items.get(key)
    const func = [...(known?.func ?? []), ...(item.func ?? [])].sort(byOrder)
    // Fields of a later feature replace those of an earlier one, while func holds the operations
    // of both. If there are none, no func is added, and the toolbar shows a plain button.
    items.set(key, { ...known, ...item, ...(func.length && { func }) })
  }
  return {
    features,
    toolbar: Object.fromEntries([...items].sort(([, a], [, b]) => byOrder(a, b))),
    messages: Object.assign({}, viewerMessages, pageMessages, ...features.map(({ messages = {} }) => messages)),
  }
}

/** All tools, in the order of their folders. Nobody keeps a list. */
export function gatherTools(): GatheredTools {
  const modules = import.meta.glob<{ default: ToolFeature }>('../../viewer3d/tools/*/feature.ts', { eager: true })
  // Sorted because this order decides which feature wins when two set the same field or text.
  const paths = Object.keys(modules).sort()
  return joinFeatures(paths.map((path) => modules[path].default))
}
