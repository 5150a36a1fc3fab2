import type { TestServer } from '#testing/server.ts'

/** What the list of models holds: addresses of the viewer by the names of the models. */
export async function listModels(server: TestServer): Promise<Map<string, string>> {
  const cookie = `velmora-${new URL(server.url).port}=${server.token}`
  const page = await (await fetch(`${server.url}/models`, { headers: { cookie, 'accept-language': 'en' } })).text()
  return new Map(
    [...page.matchAll(/<a href="(\/viewer[^"]+)"[^>]*>([^<]*)</g)].map(([, address, name]) => [name, address]),
  )
}

/** The identifier of a model by its name, such as "Fitting". */
export async function findModel(server: TestServer, name: string): Promise<string> {
  const address = (await listModels(server)).get(name)
  if (!address) throw new Error(`There is no model "${name}"`)
  return new URL(address, server.url).searchParams.get('model') as string
}
