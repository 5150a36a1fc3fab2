/*
 * Builds the one VelmoraApp of the page while the module is evaluated, gives it the settings of
 * the page and the parameters of the address, and starts the page a turn later. startup() loads
 * the page that the address names while it opens the session; only with a session does it go on to
 * the features and to the React tree that initVelmoraApp() draws. The steps at the top level
 * depend on their order, since later ones read what earlier ones have set. An error on the way
 * ends as a text in the app element.
 */
import { Fragment, useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { createEditorServices } from '#commands/framework/services.ts'
import { objectClassManager } from '#common/program/classManager.ts'
import { FeatureToggle } from '#common/program/featureToggle.ts'
import { keyValueStore as store } from '#common/page/keyValueStore.ts'
import { convertLanguage, intlHelper, readIntlByLocalStorage } from '#common/program/messages.ts'
import { tellOfNewVersions } from '#common/page/newVersion.ts'
import { sleep } from '#common/page/page.ts'
import { nextTurn } from '#common/slices.ts'
import { DbUser } from '#common/user.ts'
import { ApiService, configureApi } from '#database/api/apiService.ts'
import { SocketManager } from '#database/api/socketClient.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { DEFAULT_FONT_FAMILY_LIST } from '#database/entities/text/families.ts'
import { DbFontStore } from '#database/entities/text/fontStore.ts'
import { glyphSource } from '#database/entities/text/glyphs.ts'
import { withoutSecrets } from '#editor/app/address.ts'
import { whenIdle } from '#editor/cache/idleTime.ts'
import { getStaticResource } from '#editor/app/staticResource.ts'
import { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { createDrawingCanvas } from '#render/drawingCanvas.ts'
import { letterMeter } from '#render/letters/letterWidth.ts'
import { AppContext, type PageContext } from '#ui/kit/context.ts'
import { DialogManager } from '#ui/kit/dialogs/dialogs.ts'
import { ErrorBoundary } from '#ui/kit/ErrorBoundary.tsx'
import { PageState } from '#ui/kit/state/pageState.ts'
import { PageTheme, themes } from '#ui/kit/theme.ts'
import { InputViewController } from '#ui/overCanvas/input/controller.ts'
import { followServices } from '#ui/service/follow.ts'
import type { ServiceDialogs } from '#ui/service/serviceDialogs.ts'
import { visitorLoginAddress } from '#ui/visitors/visitorLogin.ts'
import { type PageLoader, readPageProps } from '../pageTable.ts'
import { connectDrawing } from './connection.ts'
import { initUpdateEntityByDbClick } from './doubleClick.ts'
import { withEarlyAnswers } from './earlyRequests.ts'
import * as editorPage from './EditorPage.tsx'
import { gatherFeatures } from './features.ts'
import { initApp, mountApp, premountApp } from './lifecycle.ts'
import { applyPageSettings } from './pageSettings.ts'
import { fetchTexts } from './languageTexts.ts'
import { registerHandleQuery, registerUserOptions, registerUserQuery, registerVersionQuery } from './queries.ts'
import { fetchRestOfProgram } from './restOfProgram.ts'
import { loginAddress, openSession } from './session.ts'
import { guardUnload } from './unload.ts'

declare global {
  interface Window {
    /**
     * Optional because guardUnload() deletes it when the page goes for good.
     */
    VelmoraApp?: VelmoraApp
  }
}

/** Milliseconds that others' changes wait for the picture at most. */
const PICTURE_TIME = 2000

const address = new URLSearchParams(location.search)
const { registries, later } = gatherFeatures(objectClassManager)
intlHelper.registerFeatureMessages(registries.messages)
// Listens before the first changeLanguage() below, so that this choice can reach it too.
intlHelper.eventChangeLanguage.addEventListener((language) => {
  // The browser chooses the shapes of Chinese characters by it.
  document.documentElement.lang = convertLanguage(language)
})
intlHelper.changeLanguage(readIntlByLocalStorage())
/**
 * Not awaited here, so that the texts travel while the rest is set up; startup() waits for them
 * before it draws. A failed request only leaves a warning.
 */
const texts = fetchTexts(intlHelper)

// The arrow calls fetch as a plain function, since browsers refuse to run it as a method of
// another object.
configureApi({ fetch: withEarlyAnswers((...request) => fetch(...request), window.earlyAnswers) })
const user = DbUser.instance
const dialogs = new DialogManager(registries.panels)
const state = new PageState()
const theme = new PageTheme(document.documentElement)
const fonts = DbFontStore.getInstance()
fonts.getGpuTextWidth = letterMeter(document)
// Nearly every drawing needs these two.
if (address.get('key') === 'editor') fonts.fetchAhead([fonts.defaultFontFamilyForSystem(), DEFAULT_FONT_FAMILY_LIST[0]])

const velmoraApp: VelmoraApp = new VelmoraApp({
  registries,
  classes: objectClassManager,
  intl: intlHelper.intl,
  apiService: ApiService.instance,
  sockets: SocketManager.instance,
  user,
  features: FeatureToggle.instance,
  // Token and gateway are read at each call: openSession() sets the token long after this object
  // is made.
  fileAddress: (path) => getStaticResource(path, true, ApiService.gateway, user.token),
  store,
  services: createEditorServices(registries, (editor) => new InputViewController(editor)),
  dialogs,
  createCanvas: (element) =>
    createDrawingCanvas(element, {
      backgroundColor: themes.dark.canvas,
      glyphs: glyphSource(fonts),
    }),
  // Gives the canvas away once; a second call gets undefined.
  takeEarlyCanvas() {
    const { earlyCanvas } = window
    delete window.earlyCanvas
    return earlyCanvas
  },
  createFontStore: () => fonts,
  // This arrow and the next name velmoraApp, which has no value until the constructor returns, so
  // they may only be called after that.
  premount: (editor) => premountApp(velmoraApp, editor, { dialogs, pageState: state, downloads: velmoraApp.downloads }),
  mount: (editor, firstMount) => mountApp(velmoraApp, editor, firstMount),
  async connect(editor) {
    // Fetching the classes would hold up the picture. A page that nobody sees has none.
    const drawn = new Promise<void>((resolve) =>
      editor.events.drawingRenderCompleted.onceEventListener(() => resolve()),
    )
    // Goes on with whichever comes first, the picture followed by an idle moment or 2000
    // milliseconds, so a picture that is never completed can't hold back the connection.
    if (editor.drawingView.isRendering) await Promise.race([drawn.then(() => whenIdle()), sleep(PICTURE_TIME)])
    // What a colleague draws may be of any kind.
    await later.all().catch((error) => console.warn(error))
    // Reached even when classes could not be fetched, since that is only warned of.
    return connectDrawing(editor, { store, user })
  },
})
window.VelmoraApp = velmoraApp
// Has to come before the visitors setting is read below and before startup() asks for
// fetchesAhead.
applyPageSettings(velmoraApp)
if (address.get('type') === 'read') velmoraApp.editorMode = DrawingMode.read

// All handlers have to be registered before run() gets the address.
registerUserQuery(velmoraApp, user)
registerUserOptions(velmoraApp)
registerHandleQuery(velmoraApp)
registerVersionQuery(velmoraApp)
velmoraApp.queries.run(location.search)
if (velmoraApp.appSetting.visitors) velmoraApp.linkPassword = address.get('password') ?? undefined
// Comes after run() and the password have read the address. The parameters in address were parsed
// earlier and stay as they are, while the sign-in addresses in startup() are made from the new
// location.
history.replaceState(history.state, '', withoutSecrets(location.href))

/**
 * The last entry of a key wins in a Map, so no feature can replace 'editor' or 'Drawing3D'. The
 * editor page is already part of this program; the viewer is fetched when it is asked for.
 */
const pages = new Map<string, PageLoader>([
  ...(registries.pages as ReadonlyMap<string, PageLoader>),
  ['editor', async () => editorPage],
  ['Drawing3D', () => import('../viewer3d/LeadToViewer.tsx')],
])
const home: PageLoader = () => import('../home/HomePage.tsx')

/** Whoever shows the page in a window of its own may take its cover away. */
function Started() {
  // An effect runs after the tree is in the document, so the cover doesn't go while the page is
  // still being loaded.
  useEffect(() => window.postMessage({ payload: 'removeLoading' }, '*'), [])
  return null
}

/**
 * Expects a loader that is already running, and the texts in place, since the title and the retry
 * button are worded once, here.
 */
async function initVelmoraApp(service: ServiceDialogs, loading: ReturnType<PageLoader>): Promise<void> {
  const page = await loading
  const Page = page.default
  // The page with a drawing fetches its widgets behind the picture.
  const Widgets = page === editorPage ? Fragment : (await import('#ui/kit/PageWidgets.tsx')).PageWidgets
  const text = (id: string) => velmoraApp.intl.formatMessage({ id })
  const context: PageContext = { app: velmoraApp, dialogs, state, theme, service }
  createRoot(document.getElementById('app') as HTMLElement).render(
    <AppContext value={context}>
      <ErrorBoundary title={text('tips.dialog.failed')} retry={text('noun.retry')}>
        <Widgets>
          <Page {...readPageProps(address.get('props'), page.declaredProps)} />
          <Started />
        </Widgets>
      </ErrorBoundary>
    </AppContext>,
  )
}

async function startup(): Promise<void> {
  tellOfNewVersions()
  // Called but not awaited, so the code of the page loads while the server is asked for the
  // session. A missing or unknown key leads to the home page.
  const page = (pages.get(address.get('key') ?? '') ?? home)()
  // Only the status 401 counts as signed out; any other failure is thrown and ends in the catch
  // below.
  if ((await openSession(ApiService.instance, user)) === 'signedOut') {
    const { appSetting, linkPassword } = velmoraApp
    // Visitors go to their own sign-in if there is an address for it, others to the usual one:
    // '/editor?key=editor' becomes '/login?RedirectUrl=%2Feditor%3Fkey%3Deditor'. With replace()
    // the Back button doesn't return to this page.
    location.replace((appSetting.visitors && visitorLoginAddress(location, linkPassword)) || loginAddress(location))
    return
  }
  await texts
  const service = followServices(velmoraApp, user)
  initApp(velmoraApp)
  initUpdateEntityByDbClick(velmoraApp)
  guardUnload(velmoraApp)
  if (velmoraApp.appSetting.fetchesAhead)
    velmoraApp.events.drawingRenderCompleted.onceEventListener(() => void fetchRestOfProgram(registries))
  // Awaited, so that a page whose code can't be loaded is also told of by the catch below.
  await initVelmoraApp(service, page)
}

// The page has its turn once all that it needs is made.
const started = nextTurn().then(startup)
started.catch((error) => {
  console.error(error)
  // Nothing of the page is there yet that could say it better.
  document.getElementById('app')?.append(velmoraApp.intl.formatMessage({ id: 'tips.openDrawing.noAnswer' }))
})
