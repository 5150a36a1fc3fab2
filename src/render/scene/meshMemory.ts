/*
 * Keeps vertex and index buffers for meshes in graphics memory and sends only what changed since
 * the last time. Asking for a mesh creates its buffers if needed, makes room where its arrays have
 * grown, uploads the changed ranges and then tells the mesh that they were taken. Parts add index
 * buffers of their own over the vertices of a mesh. Buffers stay until they are dropped
 * explicitly.
 */
import type { Mesh } from '../meshes/mesh.ts'
import { attributes } from './shaders.ts'
import type { GlState } from './state.ts'

interface MeshBuffers {
  array: WebGLVertexArrayObject
  vertices: WebGLBuffer
  indices: WebGLBuffer
  /**
   * Room in the buffer, counted in elements of the mesh's array, not in bytes or vertices.
   */
  vertexLength: number
  indexLength: number
}

/** Some of the pieces of a mesh: its vertices with other indices. */
export interface MeshPart {
  array: WebGLVertexArrayObject
  buffer: WebGLBuffer
  count: number
}

/** Meshes in graphics memory. */
export class MeshMemory {
  private readonly meshes = new Map<Mesh, MeshBuffers>()

  constructor(
    private readonly gl: WebGL2RenderingContext,
    private readonly state: GlState,
  ) {}

  /** Sends what changed of the mesh. */
  of(mesh: Mesh): MeshBuffers {
    const { gl } = this
    let buffers = this.meshes.get(mesh)
    if (!buffers) {
      const vertices = gl.createBuffer()
      const indices = gl.createBuffer()
      // Lengths of 0 make any filled mesh count as larger below, so its first upload is a whole
      // one.
      buffers = { array: this.arrayOf(mesh, vertices, indices), vertices, indices, vertexLength: 0, indexLength: 0 }
      this.meshes.set(mesh, buffers)
    }
    const { newVertices, newIndices, stride } = mesh
    const isLarger = buffers.vertexLength < mesh.vertices.length || buffers.indexLength < mesh.indices.length
    if (!isLarger && newVertices.from >= newVertices.to && newIndices.from >= newIndices.to) return buffers
    // The index buffer is bound through the vertex array, which must not catch another mesh's.
    this.state.bindArray(buffers.array)
    gl.bindBuffer(gl.ARRAY_BUFFER, buffers.vertices)
    // Meshes have room for more: only what they hold is sent.
    if (buffers.vertexLength < mesh.vertices.length) {
      // Given only a size, this discards the old contents, so the range to send is widened to all
      // vertices in use. The buffer object stays the same, and vertex arrays that refer to it
      // remain valid.
      gl.bufferData(gl.ARRAY_BUFFER, mesh.vertices.byteLength, gl.DYNAMIC_DRAW)
      buffers.vertexLength = mesh.vertices.length
      Object.assign(newVertices, { from: 0, to: mesh.vertexCount })
    }
    if (newVertices.from < newVertices.to) {
      // From vertices to words of 4 bytes: with a stride of 6, vertices 10 to 14 start at word 60,
      // byte 240, and take 24 words.
      const from = newVertices.from * stride
      gl.bufferSubData(gl.ARRAY_BUFFER, 4 * from, mesh.vertices, from, newVertices.to * stride - from)
    }
    if (buffers.indexLength < mesh.indices.length) {
      gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, mesh.indices.byteLength, gl.DYNAMIC_DRAW)
      buffers.indexLength = mesh.indices.length
      Object.assign(newIndices, { from: 0, to: mesh.indexCount })
    }
    if (newIndices.from < newIndices.to) {
      const { from, to } = newIndices
      gl.bufferSubData(gl.ELEMENT_ARRAY_BUFFER, mesh.indices.BYTES_PER_ELEMENT * from, mesh.indices, from, to - from)
    }
    // Has to come last, as both ranges are read up to here.
    mesh.taken()
    return buffers
  }

  private arrayOf(mesh: Mesh, vertices: WebGLBuffer, indices: WebGLBuffer): WebGLVertexArrayObject {
    const { gl } = this
    const array = gl.createVertexArray()
    // Bound before the buffers, because the vertex array records the index buffer and, with each
    // pointer, the vertex buffer bound at that moment. It is still bound on return.
    this.state.bindArray(array)
    gl.bindBuffer(gl.ARRAY_BUFFER, vertices)
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, indices)
    const bytes = 4 * mesh.stride
    const whole = (location: number, size: number, type: number, word: number) => {
      gl.enableVertexAttribArray(location)
      gl.vertexAttribIPointer(location, size, type, bytes, 4 * word)
    }
    const real = (location: number, size: number, word: number) => {
      gl.enableVertexAttribArray(location)
      gl.vertexAttribPointer(location, size, gl.FLOAT, false, bytes, 4 * word)
    }
    whole(attributes.position, 2, gl.INT, 0)
    whole(attributes.fine, 2, gl.UNSIGNED_SHORT, 2)
    whole(attributes.piece, 1, gl.UNSIGNED_INT, 3)
    const { kind } = mesh
    // Words 0 to 3 are common to all kinds. The offset follows at word 4 here, but at 6 for wide
    // dashes, whose way and pattern come first.
    if (kind === 'wide') whole(attributes.offset, 2, gl.SHORT, 4)
    if (kind === 'dash' || kind === 'wideDash') {
      real(attributes.way, 1, 4)
      whole(attributes.pattern, 1, gl.UNSIGNED_INT, 5)
    }
    if (kind === 'wideDash') whole(attributes.offset, 2, gl.SHORT, 6)
    if (kind === 'gradient' || kind === 'picture') real(attributes.place, 2, 4)
    if (kind === 'gradient') whole(attributes.colors, 1, gl.UNSIGNED_INT, 6)
    return array
  }

  createPart(mesh: Mesh, indices: Uint16Array<ArrayBuffer> | Uint32Array<ArrayBuffer>): MeshPart {
    const { gl } = this
    const buffer = gl.createBuffer()
    // The new array is left bound, so the upload below reaches the part's own index buffer. The
    // painter takes the index type from the mesh: large ones need 32-bit indices here, others
    // 16-bit.
    const array = this.arrayOf(mesh, this.of(mesh).vertices, buffer)
    gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, indices, gl.STATIC_DRAW)
    return { array, buffer, count: indices.length }
  }

  dropPart({ array, buffer }: MeshPart): void {
    // The vertices belong to the mesh and stay.
    this.state.dropArray(array)
    this.gl.deleteBuffer(buffer)
  }

  drop(mesh: Mesh): void {
    const buffers = this.meshes.get(mesh)
    if (!buffers) return
    this.meshes.delete(mesh)
    this.state.dropArray(buffers.array)
    this.gl.deleteBuffer(buffers.vertices)
    this.gl.deleteBuffer(buffers.indices)
  }
}
