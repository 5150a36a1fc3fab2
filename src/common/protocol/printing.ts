import { type ById, type EndpointShape, forAccounts } from './endpoints.ts'

const STYLES = 'uie/api/v1.0/plotstyle'

/** How everything of one colour is printed. */
export interface Pen {
  /** "颜色_" and the number of the colour, in every language. */
  name: string
  localized_name: string
  description: string
  color: string
  color_policy: number
  physical_pen_number: number
  virtual_pen_number: number
  screen: number
  linepattern_size: number | null
  linetype: number
  adaptive_linetype: boolean
  lineweight: number
  fill_style: number
  end_style: number
  join_style: number
  grayscale: boolean
  dithering: boolean
}

export interface PlotData {
  plot_styles: Pen[]
  [key: string]: unknown
}

/** "system" is the one that everybody has and nobody changes. */
export interface PlotStyle {
  id: string
  name: string
  type: 'private' | 'system'
  owner?: string
  plot_data: PlotData
}

type Answer<T> = EndpointShape & { answer: { result: T } }

export const printingEndpoints = {
  /** Those that the account may use, without their pens. */
  plotStyles: forAccounts<Answer<Omit<PlotStyle, 'plot_data'>[]>>('GET', STYLES),
  plotStyle: forAccounts<ById & Answer<Omit<PlotStyle, 'id'>>>('GET', `${STYLES}/:id`),
  createPlotStyle: forAccounts<{ body: FormData } & Answer<PlotStyle[]>>('POST', STYLES),
  updatePlotStyle: forAccounts<ById & { body: { plot_data: PlotData } } & Answer<true>>('PUT', `${STYLES}/:id`),
}

/** Begins the name of a pen in every language; drawings and tables from elsewhere have it too. */
export const PEN_PREFIX = '颜色_'
export const PEN_COUNT = 255

/** Pens that print everything as it is. `noun` is the word for "color" in the user's language. */
export const defaultPens = (noun = '颜色'): Pen[] =>
  Array.from({ length: PEN_COUNT }, (_, i) => ({
    name: `${PEN_PREFIX}${i + 1}`,
    localized_name: `${noun} ${i + 1}`,
    description: '',
    color: '-1',
    color_policy: 1,
    physical_pen_number: 0,
    virtual_pen_number: 0,
    screen: 100,
    linepattern_size: null,
    linetype: 31,
    adaptive_linetype: true,
    lineweight: 0,
    fill_style: 73,
    end_style: 4,
    join_style: 5,
    grayscale: false,
    dithering: true,
  }))
