import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type Plugin, parseAst, type Rolldown } from 'vite'

/**
 * What each `feature.ts` names is there before the first picture. Two things in it can wait, and nobody has to write them
 * in another way for that: texts in languages that the user doesn't read, and the classes of a discipline's objects.
 */

/** Pages that know these texts by themselves take them as they are. */
const withTexts = /[\\/]src[\\/](database|editor|commands|plugins|ui[\\/](?!kit))[\\/].*[\\/]feature\.ts$/
const withClasses = /[\\/]src[\\/]plugins[\\/]([^\\/]+)[\\/].*feature\.ts$/
const LATER = ['cn', 'tw', 'ru']
const ELEMENT_ID = 'velmora-texts'

type Node = { type: string; start: number; end: number; [key: string]: any }
type Edit = [from: number, to: number, text: string]

/** Every node below one, itself included. */
function* nodesIn(node: Node): Generator<Node> {
  yield node
  for (const value of Object.values(node))
    for (const child of Array.isArray(value) ? value : [value])
      if (typeof child?.type === 'string') yield* nodesIn(child)
}

const nameOf = ({ key, computed }: Node): string | undefined => (computed ? undefined : (key?.name ?? key?.value))
const textOf = (node: Node): unknown => (node.type === 'Literal' ? node.value : undefined)

/** Takes the other languages out of plain messages, and answers them. */
function takeTexts(messages: Node, edits: Edit[]): Record<string, string>[] {
  const tables: Record<string, string>[] = LATER.map(() => ({}))
  for (const message of messages.properties as Node[]) {
    const id = message.type === 'Property' ? nameOf(message) : undefined
    if (id === undefined || message.value.type !== 'ObjectExpression') continue
    const texts = new Map<unknown, Node>(message.value.properties.map((one: Node) => [nameOf(one), one.value]))
    const values = ['en', ...LATER].map((language) => textOf(texts.get(language) ?? message))
    if (texts.size !== values.length || values.some((value) => typeof value !== 'string')) continue
    edits.push([message.value.start, message.value.end, `{ en: ${JSON.stringify(values[0])} }`])
    LATER.forEach((_, i) => {
      tables[i][id] = values[i + 1] as string
    })
  }
  return tables
}

/** All classes of a discipline are one module: else the browser would fetch a hundred files. */
const CLASSES = 'velmora-classes:'
/** Where a class comes from, and its name there. */
interface ImportedClass {
  file: string
  name: string
}

const featureOf = (program: Node): Node | undefined =>
  (program.body as Node[]).find(({ type }) => type === 'ExportDefaultDeclaration')?.declaration.arguments?.[0]

const isClassList = (property: Node) =>
  nameOf(property) === 'customClasses' && property.value.type === 'ArrayExpression'

/** Turns a list of imported classes into one that is fetched. Answers those that are needed no more. */
function takeClasses(program: Node, list: Node, code: string, edits: Edit[]): ImportedClass[] {
  const names: string[] = list.value.elements.map((element: Node) => element.name)
  const uses = (name: string) => [...nodesIn(program)].filter((n) => n.type === 'Identifier' && n.name === name).length
  const imports = (program.body as Node[]).filter(({ type }) => type === 'ImportDeclaration')
  const found = names.map((name) =>
    imports.find(({ specifiers }) => specifiers.some(({ local }: Node) => local.name === name)),
  )
  // Both names of a specifier count, and the list. Whatever is used elsewhere is needed now.
  if (!names.length || found.some((one, i) => !one || uses(names[i]) !== 3)) return []
  const files = new Set(found as Node[])
  for (const declaration of files) {
    const kept = (declaration.specifiers as Node[]).filter(({ local }) => !names.includes(local.name))
    const from = declaration.source.raw
    const rest = kept.map(({ start, end }) => code.slice(start, end)).join(', ')
    edits.push([declaration.start, declaration.end, rest ? `import { ${rest} } from ${from}` : ''])
  }
  return names.map((name, i) => {
    const specifier = found[i]?.specifiers.find(({ local }: Node) => local.name === name)
    return { file: found[i]?.source.value, name: specifier.imported?.name ?? 'default' }
  })
}

type GetModuleInfo = (id: string) => Pick<Rolldown.ModuleInfo, 'importedIds'> | null

export interface LeanFeatures {
  plugin: Plugin
  /** Whether classes that are fetched later import a file, or whatever imports it. */
  neededByClasses(file: string, info: GetModuleInfo): boolean
}

export function leanFeatures(): LeanFeatures {
  const texts = new Map<string, Record<string, string>[]>()
  const classFiles = new Set<string>()
  /** By discipline; a class is called after its place in the list. */
  const classes = new Map<string, ImportedClass[]>()
  /** Where the classes of a feature stand in the list of their discipline. */
  const places = new Map<string, number>()

  /** By language: a new text gives its file a new name. */
  const textFiles = () =>
    LATER.map((language, i) => {
      const parts = [...texts.keys()].sort().map((file) => texts.get(file)?.[i])
      const source = JSON.stringify(Object.assign({}, ...parts))
      const hash = createHash('sha256').update(source).digest('hex').slice(0, 8)
      return { language, source, fileName: `assets/texts-${language}-${hash}.json` }
    })

  const plugin: Plugin = {
    name: 'lean-features',
    apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
    enforce: 'pre',
    // Who fetches the classes of a discipline has to know all of its features.
    buildStart() {
      const folder = join(import.meta.dirname, '../src/plugins')
      for (const path of readdirSync(folder, { recursive: true, encoding: 'utf8' }).sort()) {
        const id = join(folder, path)
        const [, discipline] = withClasses.exec(id) ?? []
        if (!discipline) continue
        const code = readFileSync(id, 'utf8')
        const program = parseAst(code, { lang: 'ts' }) as unknown as Node
        const list = featureOf(program)?.properties?.find(isClassList)
        const known = classes.get(discipline) ?? []
        places.set(id, known.length)
        const taken = list ? takeClasses(program, list, code, []) : []
        const placed = taken.map(({ file, name }) => ({
          file: file.startsWith('.') ? join(dirname(id), file) : file,
          name,
        }))
        classes.set(discipline, [...known, ...placed])
      }
    },
    resolveId: (id) => (id.startsWith(CLASSES) ? id : undefined),
    load(id) {
      if (!id.startsWith(CLASSES)) return undefined
      const list = classes.get(id.slice(CLASSES.length)) ?? []
      return list.map(({ file, name }, i) => `export { ${name} as c${i} } from ${JSON.stringify(file)}`).join('\n')
    },
    async transform(code, id) {
      const hasTexts = withTexts.test(id)
      const hasClasses = withClasses.test(id)
      if (!hasTexts && !hasClasses) return undefined
      const program = parseAst(code, { lang: 'ts' }) as unknown as Node
      const edits: Edit[] = []
      const [, discipline] = withClasses.exec(id) ?? []
      for (const property of featureOf(program)?.properties ?? []) {
        const name = nameOf(property)
        if (hasTexts && name === 'messages' && property.value.type === 'ObjectExpression')
          texts.set(id, takeTexts(property.value, edits))
        if (!hasClasses || !isClassList(property)) continue
        const taken = takeClasses(program, property, code, edits)
        if (!taken.length) continue
        const from = places.get(id) ?? 0
        const list = taken.map((_, i) => `m.c${from + i}`).join(', ')
        const fetched = `import('${CLASSES}${discipline}').then((m) => [${list}])`
        edits.push([property.start, property.end, `laterClasses: () => ${fetched}`])
        for (const { file } of taken) {
          const found = await this.resolve(file, id)
          if (found) classFiles.add(found.id)
        }
      }
      if (!edits.length) return undefined
      let lean = code
      for (const [from, to, text] of edits.sort((a, b) => b[0] - a[0]))
        lean = lean.slice(0, from) + text + lean.slice(to)
      return { code: lean, map: null }
    },
    generateBundle() {
      for (const { fileName, source } of textFiles()) this.emitFile({ type: 'asset', fileName, source })
    },
    transformIndexHtml: {
      order: 'post',
      handler(_html, { path }) {
        if (!path.endsWith('editor.html')) return []
        const names = Object.fromEntries(textFiles().map(({ language, fileName }) => [language, `/${fileName}`]))
        return [{ tag: 'script', attrs: { type: 'application/json', id: ELEMENT_ID }, children: JSON.stringify(names) }]
      },
    },
  }
  let needed: Set<string> | undefined
  const neededByClasses: LeanFeatures['neededByClasses'] = (file, info) => {
    if (!needed) {
      needed = new Set(classFiles)
      // A set goes on to what is added to it meanwhile.
      for (const one of needed) for (const imported of info(one)?.importedIds ?? []) needed.add(imported)
    }
    return needed.has(file)
  }
  return { plugin, neededByClasses }
}
