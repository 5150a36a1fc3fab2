import react from '@vitejs/plugin-react'
import { defineConfig, type Plugin, type Rolldown } from 'vite'
import { earlyScript } from './src/pages/editor/earlyRequests.ts'
import { leanFeatures } from './scripts/leanFeatures.ts'
import { themeScript, themeSheet } from './src/ui/kit/theme.ts'

/** The drawing server that `npm run dev` starts; the development page hands its requests on to it. */
const server = `http://127.0.0.1:${process.env.PORT ?? 5180}`

/** The drawing comes in while the browser still reads the program. */
const earlyRequests: Plugin = {
  name: 'early-requests',
  transformIndexHtml: (_html, { path }) =>
    path.endsWith('editor.html') ? [{ tag: 'script', children: earlyScript, injectTo: 'head-prepend' }] : [],
}

/** The page asks for its program a part at a time, and all parts are on their way from the beginning. */
const PROGRAM = 'src/pages/editor/program.tsx'
const preloads: Plugin = {
  name: 'preloads',
  transformIndexHtml: {
    order: 'post',
    handler(html, { path, bundle = {} }) {
      if (!path.endsWith('editor.html')) return []
      const known = new Set<string>()
      const chunks = new Map<string, Rolldown.OutputChunk>()
      // What others build on first, as their style sheets have to stand.
      const add = (file: string) => {
        const chunk = bundle[file]
        if (known.has(file) || chunk?.type !== 'chunk') return
        known.add(file)
        chunk.imports.forEach(add)
        chunks.set(file, chunk)
      }
      for (const [file, chunk] of Object.entries(bundle))
        if (chunk.type === 'chunk' && chunk.facadeModuleId?.endsWith(PROGRAM)) add(file)
      const sheets = new Set([...chunks.values()].flatMap((chunk) => [...(chunk.viteMetadata?.importedCss ?? [])]))
      const link = (rel: string) => (file: string) => ({
        tag: 'link',
        attrs: { rel, crossorigin: true, href: `/${file}` },
        injectTo: 'head' as const,
      })
      const isNew = (file: string) => !html.includes(file)
      return [
        ...[...chunks.keys()].filter(isNew).map(link('modulepreload')),
        ...[...sheets].filter(isNew).map(link('stylesheet')),
      ]
    },
  },
}

/** What pages from elsewhere fetch: those that lead into the program come from the drawing server. */
const themeFiles = { 'theme.css': themeSheet, 'theme.js': themeScript }

/** A page has its colours before it has anything else. */
const theme: Plugin = {
  name: 'theme',
  apply: (_, { isSsrBuild }) => !isSsrBuild,
  transformIndexHtml: () => [
    { tag: 'style', children: themeSheet, injectTo: 'head-prepend' },
    { tag: 'script', children: themeScript, injectTo: 'head-prepend' },
  ],
  configureServer({ middlewares }) {
    for (const [name, source] of Object.entries(themeFiles))
      middlewares.use(`/${name}`, (_, answer) =>
        answer.setHeader('content-type', name.endsWith('css') ? 'text/css' : 'text/javascript').end(source),
      )
  },
  generateBundle() {
    for (const [fileName, source] of Object.entries(themeFiles)) this.emitFile({ type: 'asset', fileName, source })
  },
}

const lean = leanFeatures()

const widgetPackages = /[\\/]node_modules[\\/](antd|@ant-design|@rc-component)[\\/]/

/** Widgets, and what of the kit is made of them. */
const isWidget = (file: string, info: (id: string) => Pick<Rolldown.ModuleInfo, 'importedIds'> | null): boolean =>
  widgetPackages.test(file) ||
  (/[\\/]src[\\/]ui[\\/]kit[\\/]/.test(file) && (info(file)?.importedIds ?? []).some((id) => isWidget(id, info)))

/** Each discipline has a script of its own. */
const disciplineOf = (file: string) => /[\\/]src[\\/]plugins[\\/]([^\\/]+)[\\/]/.exec(file)?.[1]

export default defineConfig({
  plugins: [lean.plugin, react(), earlyRequests, preloads, theme],
  build: {
    outDir: 'dist/pages',
    target: 'es2022',
    chunkSizeWarningLimit: 2500,
    rolldownOptions: {
      input: ['editor.html', 'viewer.html', 'shell.html', PROGRAM],
      output: {
        // Browsers parse several scripts side by side.
        codeSplitting: {
          groups: [
            // A group takes along what its files import, unless that is in a group with a higher priority.
            // Only pages with models in space need it, and they are few.
            { name: 'space', test: /[\\/]node_modules[\\/]three/, priority: 6 },
            {
              name: 'packages',
              test: (file) => /[\\/]node_modules[\\/]/.test(file) && !widgetPackages.test(file),
              tags: ['$initial'],
              priority: 5,
            },
            // The viewer of models uses this much of the program, and no more.
            {
              name: 'common',
              test: /[\\/]src[\\/](common[\\/]|database[\\/]api[\\/](httpClient|errors|socketClient)\.ts)|vite[\\/]preload-helper/,
              tags: ['$initial'],
              priority: 4,
            },
            {
              name: (file, context) => (isWidget(file, (id) => context.getModuleInfo(id)) ? null : 'kit'),
              debugName: 'kit',
              test: /[\\/]src[\\/]ui[\\/]kit[\\/]/,
              tags: ['$initial'],
              priority: 4,
            },
            // A drawing is on the screen before its page has widgets; others begin with them.
            {
              name: (file, context) => (isWidget(file, (id) => context.getModuleInfo(id)) ? 'widgets' : null),
              debugName: 'widgets',
              tags: ['$initial'],
              priority: 3.5,
            },
            { name: 'drawing', test: /[\\/]src[\\/](geometry|database|render)[\\/]/, tags: ['$initial'], priority: 3 },
            {
              name: 'program',
              test: /[\\/]src[\\/](editor|commands|ui|plugins[\\/]shared)[\\/]/,
              tags: ['$initial'],
              priority: 2,
            },
            // All disciplines use architecture.
            { name: 'arch', test: /[\\/]src[\\/]plugins[\\/]arch[\\/]/, tags: ['$initial'], priority: 1 },
            {
              name: (file) => disciplineOf(file),
              debugName: 'disciplines',
              test: (file) => disciplineOf(file) !== undefined,
              tags: ['$initial'],
            },
            // Classes of objects come together: commands and panels that need some of them would tear them into many files.
            {
              name: (file, context) =>
                lean.neededByClasses(file, (id) => context.getModuleInfo(id))
                  ? `${disciplineOf(file) ?? 'shared'}Objects`
                  : null,
              debugName: 'classes of disciplines',
              test: /[\\/]src[\\/]/,
            },
            // What several commands and panels need would be torn into hundreds of files. Panels do without disciplines.
            ...[widgetPackages, /[\\/]src[\\/]ui[\\/]/, /[\\/]src[\\/]plugins[\\/]/].map((test, i) => ({
              name: (file: string) =>
                `${/[\\/]src[\\/]([^\\/]+[\\/][^\\/]+)[\\/]/.exec(file)?.[1].replace(/\W/, '-') ?? 'widgets'}-shared`,
              debugName: 'shared by commands and panels',
              test,
              minShareCount: 3,
              priority: (2 - i) / 4,
            })),
          ],
        },
      },
    },
  },
  server: {
    port: 5173,
    proxy: {
      '/api': { target: server, ws: true },
      '/uie': server,
      '/login': server,
      '/enter': server,
      '/drawings': server,
      '/models': server,
      // The list of drawings.
      '^/$': server,
    },
  },
})
