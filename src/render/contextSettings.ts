/** How the canvas of a drawing asks for its graphics. */
export const contextSettings: WebGLContextAttributes = {
  alpha: false,
  antialias: true,
  depth: true,
  stencil: true,
  powerPreference: 'high-performance',
}
