/*
 * Holds the catalogue of goods: the SHELVES table is turned at load into CATEGORIES and PRODUCTS,
 * with an index behind productOf. Ids are cut from a hash of the table's own text into the form of
 * a version 4 UUID, so they need no storage. Names come as one row split by bars; namesOf takes it
 * apart, and inLanguage and onSigns choose a language. mentions looks for the searched words as
 * one phrase, ignoring case, and blank words match whatever text there is.
 */
import { sha256 } from '../../sha256';

/** The same name gives the same id in every run, so that a stored city or basket outlives a restart. */
export const idOf = (...name: string[]): string =>
  sha256(name.join('/')).replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*/, '$1-$2-4$3-8$4-$5');

/**
 * Rows are read by position, so a further language belongs at the end of the row and needs its own
 * place in namesOf.
 */
export type Names = Record<'en' | 'ru' | 'tg' | 'es-419' | 'uz', string>;

export function namesOf(row: string): Names {
  // Missing parts fall back on earlier ones: a row of only English and Russian gives tg the
  // Russian text, and es and uz the English. This holds for absent parts only; an empty one
  // between two bars stays empty.
  const [en = '', ru = en, tg = ru, es = en, uz = en] = row.split('|');
  return { en, ru, tg, 'es-419': es, uz };
}

/** For words of the server's own; a person's account says which language the app speaks to them. */
export const inLanguage = (names: Names, language: string): string => names[language as keyof Names] ?? names.en;

/** The app names no language when it asks, so a text without translations reads as the country's signs do. */
export const onSigns = (names: Names, town: { countryCode: string }): string =>
  names[town.countryCode === 'TJ' ? 'tg' : 'ru'];

export type Shape = 'round' | 'long' | 'heap' | 'jar' | 'loaf';
/**
 * The colour is written as 0xRRGGBB, which drawProduct in pictures.ts splits into its channels,
 * and the shape picks the blobs to draw.
 */
type Row = [names: string, somoni: number, unit: 'kg' | 'piece' | 'bunch' | 'pack', shape: Shape, colour: number];

/**
 * The name rows are also what the ids are made from. Correcting a single translation therefore
 * gives that product or category a new id, and ids stored before no longer find it. The order
 * counts too: it sets the shelf numbers and the order in which facets and comparison groups are
 * listed.
 */
const SHELVES = {
  'Fruit|Фрукты|Меваҳо|Frutas|Mevalar': [
    ['Apples|Яблоки|Себ|Manzanas|Olma', 12, 'kg', 'round', 0xc8362e],
    ['Pomegranates|Гранаты|Анор|Granadas|Anor', 22, 'kg', 'round', 0x9c1f33],
    ['Lemons|Лимоны|Лимӯ|Limones|Limon', 3.5, 'piece', 'round', 0xf2c928],
    ['Persimmons|Хурма|Хурмо|Caquis|Xurmo', 10, 'kg', 'round', 0xee7f1d],
    ['Grapes|Виноград|Ангур|Uvas|Uzum', 24, 'kg', 'heap', 0x6a3d7c],
    ['Pears|Груши|Нок|Peras|Nok', 18, 'kg', 'round', 0xb4be4a],
    ['Melon|Дыня|Харбуза|Melón|Qovun', 30, 'piece', 'loaf', 0xe6c14f],
  ],
  'Vegetables|Овощи|Сабзавот|Verduras|Sabzavotlar': [
    ['Tomatoes|Помидоры|Помидор|Tomates|Pomidor', 16, 'kg', 'round', 0xdf3b26],
    ['Cucumbers|Огурцы|Бодиринг|Pepinos|Bodring', 13, 'kg', 'long', 0x3f8a3c],
    ['Carrots|Морковь|Сабзӣ|Zanahorias|Sabzi', 4.5, 'kg', 'long', 0xec8424],
    ['Potatoes|Картофель|Картошка|Papas|Kartoshka', 5.5, 'kg', 'round', 0xb8935a],
    ['Onions|Лук|Пиёз|Cebollas|Piyoz', 3.8, 'kg', 'round', 0xd2a24c],
    ['Aubergines|Баклажаны|Боимҷон|Berenjenas|Baqlajon', 11, 'kg', 'long', 0x45264f],
    ['Dill|Укроп|Шибит|Eneldo|Shivit', 2, 'bunch', 'long', 0x5aa343],
  ],
  'Nuts and dried fruit|Орехи и сухофрукты|Мағз ва меваи хушк|Frutos secos|Yong‘oq va quruq mevalar': [
    ['Dried apricots|Курага|Зардолуқоқ|Orejones|Turshak', 45, 'kg', 'heap', 0xe58a2a],
    ['Raisins|Изюм|Мавиз|Pasas|Mayiz', 38, 'kg', 'heap', 0x5b3426],
    ['Walnuts|Грецкие орехи|Чормағз|Nueces|Yong‘oq', 55, 'kg', 'heap', 0xa87c48],
    ['Almonds|Миндаль|Бодом|Almendras|Bodom', 90, 'kg', 'heap', 0xb5713c],
    ['Pistachios|Фисташки|Писта|Pistaches|Pista', 140, 'kg', 'heap', 0x9fb060],
  ],
  'Bread and dairy|Хлеб и молочное|Нон ва ширӣ|Pan y lácteos|Non va sut mahsulotlari': [
    ['Flatbread|Лепёшка|Нон|Pan plano|Non', 4, 'piece', 'loaf', 0xd39a4e],
    ['Rye bread|Ржаной хлеб|Нони ҷавдор|Pan de centeno|Javdar noni', 6, 'piece', 'loaf', 0x74492b],
    ['Milk, 1 L|Молоко, 1 л|Шир, 1 л|Leche, 1 L|Sut, 1 l', 11, 'pack', 'jar', 0x7fb2dd],
    ['Sour cream|Сметана|Қаймоқ|Crema agria|Smetana', 14, 'pack', 'jar', 0x6fb58d],
    ['Eggs, 10|Яйца, 10 шт.|Тухм, 10 дона|Huevos, 10|Tuxum, 10 dona', 15, 'pack', 'round', 0xdcb98c],
  ],
  'Groceries|Бакалея|Хӯрокворӣ|Abarrotes|Baqqollik': [
    ['Rice|Рис|Биринҷ|Arroz|Guruch', 19, 'kg', 'heap', 0xd8ccaa],
    ['Chickpeas|Нут|Нахӯд|Garbanzos|No‘xat', 21, 'kg', 'heap', 0xd4b064],
    ['Mountain honey|Горный мёд|Асали кӯҳӣ|Miel de montaña|Tog‘ asali', 60, 'pack', 'jar', 0xd9921a],
    ['Green tea|Зелёный чай|Чойи кабуд|Té verde|Ko‘k choy', 12, 'pack', 'jar', 0x4c7d45],
    [
      'Sunflower oil|Подсолнечное масло|Равғани офтобпараст|Aceite de girasol|Kungaboqar yog‘i',
      20,
      'pack',
      'jar',
      0xe9c335,
    ],
  ],
} satisfies Record<string, Row[]>;

/**
 * The word category goes into the hash, so a category and a product with the same names would
 * still get different ids.
 */
export const CATEGORIES = Object.keys(SHELVES).map((row) => ({ id: idOf('category', row), names: namesOf(row) }));

/**
 * Object.values walks the shelves in the same order as Object.keys did for CATEGORIES, so the
 * index of a shelf finds its own category and the cast to string holds.
 */
export const PRODUCTS = Object.values<Row[]>(SHELVES).flatMap((rows, shelf) =>
  rows.map(([names, somoni, unit, shape, colour]) => ({
    id: idOf('product', names),
    names: namesOf(names),
    categoryId: CATEGORIES[shelf]?.id as string,
    shelf,
    somoni,
    unit,
    shape,
    colour,
  })),
);
export type Product = (typeof PRODUCTS)[number];

/**
 * Two rows with exactly the same names would get the same id, and the later product would take the
 * earlier one's place here.
 */
const BY_ID = new Map(PRODUCTS.map((product) => [product.id, product]));
/**
 * Gives undefined for an id that is not in the catalogue, which callers have to allow for, as
 * isNamed in listing.ts does by falling back on the title.
 */
export const productOf = (source: { productId: string }): Product | undefined => BY_ID.get(source.productId);

/** A search finds a name in any of the languages. */
export const mentions = (texts: readonly string[], words: unknown): boolean =>
  texts.some((text) =>
    text.toLowerCase().includes(
      String(words ?? '')
        .trim()
        .toLowerCase(),
    ),
  );
