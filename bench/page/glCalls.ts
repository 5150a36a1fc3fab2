/** What the page says to the graphics processor. */

type Method = (...args: unknown[]) => unknown
const { prototype } = WebGL2RenderingContext
const methods = Object.entries(Object.getOwnPropertyDescriptors(prototype)).flatMap(([name, { value }]) =>
  typeof value === 'function' && name !== 'constructor' ? [[name, value as Method] as const] : [],
)

/** Hears every call until the returned function is called. */
export function listen(
  gl: WebGL2RenderingContext,
  hear: (name: string, args: unknown[], method: Method) => void,
): () => void {
  const own = gl as unknown as Record<string, Method>
  for (const [name, method] of methods)
    own[name] = (...args) => {
      hear(name, args, method)
      return method.apply(gl, args)
    }
  return () => {
    // What stands on the prototype shows again.
    for (const [name] of methods) delete own[name]
  }
}

/** What changes nothing in the picture. */
const isQuestion = (name: string) => /^(get|is|read)/.test(name)

/** The calls that draw a picture, ready to be made again with nothing around them. */
export async function callsOf(gl: WebGL2RenderingContext, draw: () => Promise<unknown>): Promise<() => void> {
  const calls: { method: Method; args: unknown[] }[] = []
  const end = listen(gl, (name, args, method) => {
    // The program writes the next numbers into the same lists.
    const kept = args.map((value) => (value instanceof Float32Array ? value.slice() : value))
    if (!isQuestion(name)) calls.push({ method, args: kept })
  })
  await draw()
  end()
  return () => {
    for (const { method, args } of calls) method.apply(gl, args)
  }
}
