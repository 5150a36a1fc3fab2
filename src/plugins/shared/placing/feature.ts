import { feature } from '#common/feature.ts'

/** What the keys are called that turn an object on the pointer. */
export default feature({
  messages: {
    'arch.dRunStair.pointPos': { en: 'insertion point', cn: '插入点', tw: '插入點', ru: 'точка вставки' },
    'arch.dRunStair.angle': { en: 'rotation angle', cn: '旋转角度', tw: '旋轉角度', ru: 'угол поворота' },
    'arch.dRunStair.turn90': { en: 'Turn by 90°', cn: '转90度', tw: '轉90度', ru: 'Повернуть на 90°' },
    'arch.dRunStair.turnLR': { en: 'Mirror left–right', cn: '左右翻', tw: '左右翻', ru: 'Отразить влево–вправо' },
    'arch.dRunStair.turnUD': { en: 'Mirror up–down', cn: '上下翻', tw: '上下翻', ru: 'Отразить вверх–вниз' },
    'arch.dRunStair.changeAngle': { en: 'Rotate', cn: '改转角', tw: '改轉角', ru: 'Повернуть' },
    'arch.dRunStair.changeBasePoint': {
      en: 'Other base point',
      cn: '改基点',
      tw: '改基點',
      ru: 'Другая базовая точка',
    },
    'tips.symbolLoading': {
      en: 'The symbol is still being loaded',
      cn: '图块仍在加载',
      tw: '圖塊仍在載入',
      ru: 'Символ ещё загружается',
    },
    'tips.symbolComing': {
      en: 'The symbol isn’t there yet; it will stand where you clicked',
      cn: '图块尚未就绪，加载后将放置在单击处',
      tw: '圖塊尚未就緒，載入後將放置在按一下的位置',
      ru: 'Символа пока нет; он встанет там, где вы щёлкнули',
    },
    'tips.symbolNotPlaced': {
      en: 'The symbol had not come yet: nothing was placed where you clicked.',
      cn: '图块尚未加载，单击处未放置任何内容。',
      tw: '圖塊尚未載入，按一下的位置未放置任何內容。',
      ru: 'Символ ещё не загрузился: там, где вы щёлкнули, ничего не размещено.',
    },
  },
})
