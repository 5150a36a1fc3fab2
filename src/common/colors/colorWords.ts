const sameWords: Record<string, string> = {
  ByLayer: 'bylayer 随层 隨層 послою',
  ByBlock: 'byblock 随块 隨塊 поблоку',
  '1': 'red 红 红色 紅 紅色 красный',
  '2': 'yellow 黄 黄色 黃 黃色 жёлтый желтый',
  '3': 'green 绿 绿色 綠 綠色 зелёный зеленый',
  '4': 'cyan 青 青色 голубой',
  '5': 'blue 蓝 蓝色 藍 藍色 синий',
  '6': 'magenta 洋红 洋红色 洋紅 洋紅色 фиолетовый',
  '7': 'white 白 白色 белый',
  '8': 'gray grey 灰 灰色 серый',
  '250': 'black 黑 黑色 чёрный черный',
}

/** Stored colour value by what users type for it, in lower case; a palette index stands for itself. */
export const colorWord: Readonly<Record<string, string>> = Object.fromEntries([
  ...Array.from({ length: 255 }, (_, i) => [String(i + 1), String(i + 1)]),
  ...Object.entries(sameWords).flatMap(([value, words]) => words.split(' ').map((word) => [word, value])),
])
