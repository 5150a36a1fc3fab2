/*
 * Puts a piece container on top of a newly built store and hands out both, so that a test can fill
 * the one and look into the other.
 */
import { ColorBook, DashBook, GradientBook } from '#render/meshes/lookBooks.ts'
import { PieceContainer } from '#render/meshes/container.ts'
import { GlyphBook } from '#render/letters/letters.ts'
import { Shape } from '#render/meshes/mesh.ts'
import { MeshList } from '#render/meshes/meshTree.ts'
import { PieceTable } from '#render/meshes/pieces.ts'
import type { Store } from '#render/meshes/pieceSet.ts'
import type { GpuRenderer } from '#render/renderer.ts'

/** A container that no canvas shows, and the tables in which its pieces stand. */
export function emptyContainer(renderer: GpuRenderer): { container: PieceContainer; store: Store } {
  // Nothing in here is shared between two calls except the renderer, which gives the background
  // color and serves the glyph book. The transform is the identity.
  const store = {
    table: new PieceTable(),
    meshes: new MeshList(),
    colors: new ColorBook(renderer.backgroundColor),
    dashes: new DashBook(),
    gradients: new GradientBook(),
    shape: new Shape(),
    spare: new Shape(),
    glyphs: new GlyphBook(renderer),
    transform: { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 },
    version: 0,
  }
  // The store returned is the same object that the container was given.
  return { container: new PieceContainer(store), store }
}
