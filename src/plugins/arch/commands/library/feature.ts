import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'archSymbolLibrary', keys: ['TK'], cmd: lazyCmd(() => import('./symbolLibraryCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 10, leads: true, item: { action: { cmd: 'archSymbolLibrary' } } }],
  icons: { archSymbolLibrary: 'M4 4h7v7H4zM4 14h7v6H4zM14 4h6v16h-6zM16 8h2M16 12h2' },
  messages: {
    'cmd.archSymbolLibrary': { en: 'Symbol library', cn: '图库', tw: '圖庫', ru: 'Библиотека символов' },
    'arch.library.choose': {
      en: 'Choose a symbol in the panel',
      cn: '请在面板中选择图块',
      tw: '請在面板中選擇圖塊',
      ru: 'Выберите символ на панели',
    },
    'arch.library.symbol': { en: 'Symbol', cn: '图块', tw: '圖塊', ru: 'Символ' },
  },
})
