/*
 * Ties text styles into the editor and reacts to fonts that load once it is mounted. The font
 * store reports the families that arrived; the listener then gives the canvas a glyph source over
 * that store and has the drawing's texts reloaded for those families. Labels for text properties
 * and the nine alignments come along in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbFontStore } from './fontStore.ts'
import { glyphSource } from './glyphs.ts'
import { reloadTexts } from './reload.ts'
import { DbTextStyle } from './textStyle.ts'

export default feature({
  classes: [DbTextStyle],
  mount(editor) {
    // The drawing's own store comes before the shared one. The choice is made once, at mounting: a
    // store set on the drawing later is not listened to.
    const fonts: DbFontStore = editor.drawing.fontStore ?? DbFontStore.getInstance()
    return fonts.onFontsLoaded.addEventListener((families) => {
      // Set before the reload, so that texts built anew meet a canvas that already has the new
      // source.
      editor.drawingView.canvas.glyphs = glyphSource(fonts)
      reloadTexts(editor.drawing, families)
    })
  },
  messages: {
    'noun.property.textContent': { en: 'Contents', cn: '内容', tw: '內容', ru: 'Содержание' },
    'noun.property.textAlignment': { en: 'Justify', cn: '对正', tw: '對正', ru: 'Выравнивание' },
    'noun.property.textHeight': { en: 'Text height', cn: '文字高度', tw: '文字高度', ru: 'Высота текста' },
    'noun.property.lineSpacing': {
      en: 'Line spacing factor',
      cn: '行距比例',
      tw: '行距比例',
      ru: 'Интервал строк',
    },
    'noun.property.widthFactor': { en: 'Width factor', cn: '宽度因子', tw: '寬度係數', ru: 'Растяжение' },
    'noun.textAlignment.leftUp': { en: 'Top left', cn: '左上', tw: '左上', ru: 'Вверху слева' },
    'noun.textAlignment.middleUp': { en: 'Top center', cn: '中上', tw: '中上', ru: 'Вверху по центру' },
    'noun.textAlignment.rightUp': { en: 'Top right', cn: '右上', tw: '右上', ru: 'Вверху справа' },
    'noun.textAlignment.leftMiddle': { en: 'Middle left', cn: '左中', tw: '左中', ru: 'Посередине слева' },
    'noun.textAlignment.middleMiddle': { en: 'Middle center', cn: '正中', tw: '正中', ru: 'По центру' },
    'noun.textAlignment.rightMiddle': { en: 'Middle right', cn: '右中', tw: '右中', ru: 'Посередине справа' },
    'noun.textAlignment.leftDown': { en: 'Bottom left', cn: '左下', tw: '左下', ru: 'Внизу слева' },
    'noun.textAlignment.middleDown': { en: 'Bottom center', cn: '中下', tw: '中下', ru: 'Внизу по центру' },
    'noun.textAlignment.rightDown': { en: 'Bottom right', cn: '右下', tw: '右下', ru: 'Внизу справа' },
  },
})
