/*
 * Translates the English names of the town's streets, waters, parks and businesses, and gives the
 * town itself the name of a real city in each country. A lookup goes from the written table to a
 * rule for numbered streets, and last to the English name unchanged, so an unlisted place still
 * gets a label. The result has the form of OpenStreetMap name tags. The country decides which
 * language stands under the plain "name"; the language keys depend on it only for the town's own
 * name.
 */
import type { CountryCode } from '../town/countries';

/**
 * A language added here must also be added to CITIES and to the record in localName, or the code
 * won't compile. The compiler doesn't ask for it in the tuple below or among the tags that
 * localName returns, so those two have to be extended by hand.
 */
export type NameLanguage = 'en' | 'ru' | 'tg' | 'uz' | 'es';

/**
 * Only the position tells the languages apart. All four are plain strings, so two translations in
 * the wrong order compile and show up only as a label in the wrong language. English is left out
 * because it is the key of the table.
 */
type Names = [ru: string, tg: string, uz: string, es: string];

/** The language in which each country writes its signs. */
const LOCAL_LANGUAGE: Record<CountryCode, NameLanguage> = { TJ: 'tg', UZ: 'uz', RU: 'ru', US: 'en' };

/** What the town is called in each country, on the map and in addresses. */
export const CITIES: Record<CountryCode, Record<NameLanguage, string>> = {
  US: { en: 'Three Rivers', ru: 'Три Реки', tg: 'Се Дарё', uz: 'Uch Daryo', es: 'Tres Ríos' },
  TJ: { en: 'Dushanbe', ru: 'Душанбе', tg: 'Душанбе', uz: 'Dushanbe', es: 'Dusambé' },
  UZ: { en: 'Tashkent', ru: 'Ташкент', tg: 'Тошканд', uz: 'Toshkent', es: 'Taskent' },
  RU: { en: 'Moscow', ru: 'Москва', tg: 'Маскав', uz: 'Moskva', es: 'Moscú' },
};

/**
 * A key has to match the English name letter for letter: "Lowry's Books" is found, "Lowry's books"
 * isn't and would stay English in all languages. The Russian, Tajik and Uzbek texts leave out
 * "Three Rivers", since the town bears another name in those countries: "Three Rivers Post Office"
 * is simply "Почта" in Russian. Many texts begin with a small letter, as they would within an
 * address; the map layers raise it where a place's name stands alone.
 */
const NAMES: Record<string, Names> = {
  'Adams Street': ['улица Адамса', 'кӯчаи Адамс', 'Adams koʻchasi', 'Calle Adams'],
  'Andrews Street': ['улица Эндрюса', 'кӯчаи Эндрюс', 'Endryus koʻchasi', 'Calle Andrews'],
  'Armitage Street': ['улица Армитеджа', 'кӯчаи Армитеҷ', 'Armitej koʻchasi', 'Calle Armitage'],
  'Battle Street': ['улица Победы', 'кӯчаи Ғалаба', 'Gʻalaba koʻchasi', 'Calle de la Batalla'],
  'Bennett Street': ['улица Беннета', 'кӯчаи Беннет', 'Bennet koʻchasi', 'Calle Bennett'],
  'Collins Drive': ['проезд Коллинза', 'гузари Коллинз', 'Kollinz tor koʻchasi', 'Paseo Collins'],
  'Constantine Street': ['улица Константина', 'кӯчаи Константин', 'Konstantin koʻchasi', 'Calle Constantino'],
  'Cushman Street': ['улица Кушмана', 'кӯчаи Кушман', 'Kushman koʻchasi', 'Calle Cushman'],
  'Douglas Avenue': ['проспект Дугласа', 'хиёбони Дуглас', 'Duglas shoh koʻchasi', 'Avenida Douglas'],
  'East Street': ['Восточная улица', 'кӯчаи Шарқӣ', 'Sharqiy koʻcha', 'Calle del Este'],
  'Elm Street': ['Вязовая улица', 'кӯчаи Нарвон', 'Qayragʻoch koʻchasi', 'Calle del Olmo'],
  'Flower Street': ['Цветочная улица', 'кӯчаи Гулҳо', 'Gullar koʻchasi', 'Calle de las Flores'],
  'Foster Street': ['улица Фостера', 'кӯчаи Фостер', 'Foster koʻchasi', 'Calle Foster'],
  'French Street': ['Французская улица', 'кӯчаи Фаронса', 'Fransuz koʻchasi', 'Calle Francesa'],
  'Garden Street': ['Садовая улица', 'кӯчаи Боғ', 'Bogʻ koʻchasi', 'Calle del Jardín'],
  'Grant Avenue': ['проспект Гранта', 'хиёбони Грант', 'Grant shoh koʻchasi', 'Avenida Grant'],
  'Hoffman Street': ['улица Гофмана', 'кӯчаи Гофман', 'Gofman koʻchasi', 'Calle Hoffman'],
  'Hook Avenue': ['проспект Гука', 'хиёбони Гук', 'Guk shoh koʻchasi', 'Avenida Hook'],
  'Jefferson Street': ['улица Джефферсона', 'кӯчаи Ҷефферсон', 'Jefferson koʻchasi', 'Calle Jefferson'],
  'Kelsey Street': ['улица Келси', 'кӯчаи Келси', 'Kelsi koʻchasi', 'Calle Kelsey'],
  'Lincoln Avenue': ['проспект Линкольна', 'хиёбони Линколн', 'Linkoln shoh koʻchasi', 'Avenida Lincoln'],
  'Main Street': ['Главная улица', 'кӯчаи Марказӣ', 'Markaziy koʻcha', 'Calle Principal'],
  'Maple Street': ['Кленовая улица', 'кӯчаи Заранг', 'Zarang koʻchasi', 'Calle del Arce'],
  'Market Street': ['Рыночная улица', 'кӯчаи Бозор', 'Bozor koʻchasi', 'Calle del Mercado'],
  'Michigan Avenue': ['проспект Мичиган', 'хиёбони Мичиган', 'Michigan shoh koʻchasi', 'Avenida Míchigan'],
  'Middle Street': ['Средняя улица', 'кӯчаи Миёна', 'Oʻrta koʻcha', 'Calle del Medio'],
  'Millard Street': ['улица Милларда', 'кӯчаи Миллард', 'Millard koʻchasi', 'Calle Millard'],
  'Moore Street': ['улица Мура', 'кӯчаи Мур', 'Mur koʻchasi', 'Calle Moore'],
  'Morris Avenue': ['проспект Морриса', 'хиёбони Моррис', 'Morris shoh koʻchasi', 'Avenida Morris'],
  'Mural Mall': ['аллея Фресок', 'гузари Нигораҳо', 'Suratlar xiyoboni', 'Paseo de los Murales'],
  'Pealer Street': ['улица Пилера', 'кӯчаи Пилер', 'Piler koʻchasi', 'Calle Pealer'],
  'Pine Street': ['Сосновая улица', 'кӯчаи Санавбар', 'Qaragʻay koʻchasi', 'Calle del Pino'],
  'Portage Avenue': ['проспект Портидж', 'хиёбони Портеҷ', 'Portij shoh koʻchasi', 'Avenida Portage'],
  'Railroad Drive': ['Железнодорожный проезд', 'гузари Роҳи оҳан', 'Temiryoʻl tor koʻchasi', 'Paseo del Ferrocarril'],
  'River Drive': ['Речной проезд', 'гузари Дарё', 'Daryo tor koʻchasi', 'Paseo del Río'],
  'River Street': ['Речная улица', 'кӯчаи Дарё', 'Daryo koʻchasi', 'Calle del Río'],
  'Riverwalk Trail': ['Речная набережная', 'соҳили Дарё', 'Daryo boʻyi sayrgohi', 'Sendero Ribereño'],
  'South Street': ['Южная улица', 'кӯчаи Ҷанубӣ', 'Janubiy koʻcha', 'Calle del Sur'],
  'Spring Street': ['Весенняя улица', 'кӯчаи Баҳор', 'Bahor koʻchasi', 'Calle Primavera'],
  'Walnut Street': ['Ореховая улица', 'кӯчаи Чормағз', 'Yongʻoq koʻchasi', 'Calle del Nogal'],
  'Washington Street': ['улица Вашингтона', 'кӯчаи Вашингтон', 'Vashington koʻchasi', 'Calle Washington'],
  'Water Street': ['Водная улица', 'кӯчаи Об', 'Suv koʻchasi', 'Calle del Agua'],
  'West Street': ['Западная улица', 'кӯчаи Ғарбӣ', 'Gʻarbiy koʻcha', 'Calle del Oeste'],
  'Wheeler Street': ['улица Уилера', 'кӯчаи Уилер', 'Uiler koʻchasi', 'Calle Wheeler'],
  'Willow Drive': ['Ивовый проезд', 'гузари Бед', 'Majnuntol tor koʻchasi', 'Paseo del Sauce'],
  'Wood Street': ['Лесная улица', 'кӯчаи Беша', 'Oʻrmon koʻchasi', 'Calle del Bosque'],

  'Portage River': ['Портидж', 'Портеҷ', 'Portij', 'Río Portage'],
  'Rocky River': ['Каменка', 'Сангдарё', 'Toshdaryo', 'Río Rocoso'],
  'Saint Joseph River': ['Сент-Джозеф', 'Сент-Ҷозеф', 'Sent-Jozef', 'Río San José'],
  'Hoffman Pond': ['пруд Гофмана', 'ҳавзи Гофман', 'Gofman hovuzi', 'Estanque Hoffman'],
  'Memory Isle': ['остров Памяти', 'ҷазираи Ёд', 'Xotira oroli', 'Isla de la Memoria'],
  'Conrail Railroad': ['Железная дорога', 'Роҳи оҳан', 'Temiryoʻl', 'Ferrocarril'],

  'Bowman Park': ['парк Боумана', 'боғи Боуман', 'Bouman bogʻi', 'Parque Bowman'],
  'Conservation Park': ['Природный парк', 'боғи Табиат', 'Tabiat bogʻi', 'Parque Natural'],
  'LaFayette Park': ['парк Лафайета', 'боғи Лафайет', 'Lafayet bogʻi', 'Parque Lafayette'],
  'Marina Park': ['парк у причала', 'боғи Бандар', 'Bandargoh bogʻi', 'Parque de la Marina'],
  'Memory Isle Park': ['парк острова Памяти', 'боғи Ёд', 'Xotira bogʻi', 'Parque de la Memoria'],
  'Scidmore Park': ['парк Скидмора', 'боғи Скидмор', 'Skidmor bogʻi', 'Parque Scidmore'],
  'Scidmore Park Petting Zoo': [
    'Детский зоопарк',
    'боғи ҳайвоноти кӯдакона',
    'Bolalar hayvonot bogʻi',
    'Zoológico infantil',
  ],
  'Scouter Park': ['парк Скаутов', 'боғи Скаутҳо', 'Skautlar bogʻi', 'Parque Scout'],
  'Riverside Cemetery': ['Речное кладбище', 'қабристони Лаби дарё', 'Daryo boʻyi qabristoni', 'Cementerio Ribereño'],

  'Andrews Elementary School': [
    'Начальная школа Эндрюса',
    'мактаби ибтидоии Эндрюс',
    'Endryus boshlangʻich maktabi',
    'Escuela Primaria Andrews',
  ],
  'Barrows School': ['Школа Барроуза', 'мактаби Барроуз', 'Barrouz maktabi', 'Escuela Barrows'],
  'Three Rivers Elementary School': [
    'Начальная школа',
    'мактаби ибтидоӣ',
    'Boshlangʻich maktab',
    'Escuela Primaria Tres Ríos',
  ],
  'Three Rivers High School': ['Старшая школа', 'мактаби миёнаи пурра', 'Oʻrta maktab', 'Instituto Tres Ríos'],
  'Three Rivers Middle School': ['Средняя школа', 'мактаби миёна', 'Umumiy oʻrta maktab', 'Escuela Media Tres Ríos'],
  'Three Rivers City Hall': ['Мэрия', 'ҳукумати шаҳр', 'Shahar hokimligi', 'Ayuntamiento'],
  'Three Rivers Fire Department': ['Пожарная часть', 'идораи оташнишонӣ', 'Oʻt oʻchirish qismi', 'Bomberos'],
  'Three Rivers Municipal Airport': [
    'Городской аэропорт',
    'фурудгоҳи шаҳр',
    'Shahar aeroporti',
    'Aeropuerto municipal',
  ],
  'Three Rivers Post Office': ['Почта', 'почтаи шаҳр', 'Pochta', 'Oficina de correos'],
  'Three Rivers Public Library': [
    'Городская библиотека',
    'китобхонаи шаҳр',
    'Shahar kutubxonasi',
    'Biblioteca pública',
  ],

  'Access Point Employment': ['Центр занятости', 'маркази шуғл', 'Bandlik markazi', 'Oficina de empleo'],
  'Dollar Tree': ['«Всё по доллару»', '«Ҳама бо як доллар»', '“Hammasi bir dollar”', 'Todo a un Dólar'],
  'Gem Pawnbroker': ['Ломбард «Самоцвет»', 'ломбарди «Гавҳар»', '“Gavhar” lombardi', 'Casa de empeño Gema'],
  'Golden Finch Framing': [
    'Багетная «Щегол»',
    'чорчӯбаи «Саъва»',
    '“Sayroqi qush” ramka ustaxonasi',
    'Marcos El Jilguero',
  ],
  "L.A.'s Coffee Cafe": ['Кофейня «Эл-Эй»', 'қаҳвахонаи «Эл-Эй»', '“El-Ey” qahvaxonasi', 'Café L.A.'],
  "Lowry's Books": ['Книги Лоури', 'китобҳои Лоури', 'Louri kitoblari', 'Libros Lowry'],
  "Lynn's Garage": ['Автосервис Линна', 'устохонаи Линн', 'Linn avtoservisi', 'Taller Lynn'],
  'Main Street Barbell': ['Зал «Штанга»', 'толори «Штанга»', '“Shtanga” zali', 'Gimnasio La Barra'],
  'Main Street Cafe': ['Кафе на Главной', 'қаҳвахонаи Марказӣ', 'Markaziy kafe', 'Café Principal'],
  'Main Street Fitness': ['Фитнес на Главной', 'фитнеси Марказӣ', 'Markaziy fitnes', 'Gimnasio Principal'],
  "Paisano's Bar and Grill": ['Гриль-бар «Паизано»', 'грилл-бари «Паизано»', '“Paizano” gril-bari', 'Asador Paisano'],
  'Paisley Emporium': ['Комиссионный «Пейсли»', 'мағозаи «Пейсли»', '“Peysli” doʻkoni', 'Bazar Paisley'],
  'Paparazzi Tattoo': ['Тату «Папарацци»', 'татуи «Папаратси»', '“Paparatsi” tatu saloni', 'Tatuajes Paparazzi'],
  'Pizza Hut': ['Пицца Хат', 'Питса Хат', 'Pitsa Hat', 'Pizza Hut'],
  'Preferred Insurance Services': ['Страхование', 'суғурта', 'Sugʻurta xizmati', 'Seguros Preferidos'],
  'River City Appliance': [
    'Бытовая техника «Речная»',
    'техникаи рӯзгори «Дарё»',
    '“Daryo” maishiy texnikasi',
    'Electrodomésticos del Río',
  ],
  'Riviera Theatre': ['Театр «Ривьера»', 'театри «Ривера»', '“Rivyera” teatri', 'Teatro Riviera'],
  'Sherwin Williams': ['Краски Шервина', 'рангҳои Шервин', 'Shervin boʻyoqlari', 'Pinturas Sherwin'],
  'Southern Michigan Bank': ['Банк «Южный»', 'бонки «Ҷануб»', '“Janubiy” banki', 'Banco del Sur'],
  'Unique Jewelry': ['Ювелирный', 'ҷавоҳирот', 'Zargarlik', 'Joyería Única'],
  'William Towing': ['Эвакуатор Уильяма', 'эвакуатори Уилям', 'Uilyam evakuatori', 'Grúas William'],
  'World Fare': ['Товары мира', 'молҳои ҷаҳон', 'Dunyo mollari', 'Sabores del Mundo'],
};

/** Every name of a place: the one on its signs under "name", each language's under "name:<language>". */
export function localName(english: string, country: CountryCode): Record<string, string> {
  // The table goes first, so a written translation wins over the rule for numbered streets. When
  // both give undefined, the English name fills all four places: an unlisted "Oak Street" is "Oak
  // Street" under each language, and no tag is ever missing.
  const [ru, tg, uz, es] = NAMES[english] ?? numbered(english) ?? [english, english, english, english];
  // The town's own name is not in NAMES, so the line above has only repeated the English for it,
  // and that result is dropped here. "Three Rivers" with country RU takes the whole Moscow row:
  // "Москва" as the name, "Moscow" in English and "Moskva" in Uzbek. Only the exact name is
  // exchanged; "Three Rivers City Hall" goes through the table like other places.
  const names: Record<NameLanguage, string> =
    english === CITIES.US.en ? CITIES[country] : { en: english, ru, tg, uz, es };
  // The plain name repeats one of the five below it. "Garden Street" in TJ gives "кӯчаи Боғ" both
  // as "name" and as "name:tg", with "Garden Street" still under "name:en". In the US "name" and
  // "name:en" are the same. Code that must recognise a place whatever the country should therefore
  // look at "name:en".
  return {
    name: names[LOCAL_LANGUAGE[country]],
    'name:en': names.en,
    'name:ru': names.ru,
    'name:tg': names.tg,
    'name:uz': names.uz,
    'name:es': names.es,
  };
}

/**
 * Builds the names of numbered streets by rule, so that they need no rows in the table. It answers
 * undefined for other names, which lets the chain in localName go on to its last resort.
 */
function numbered(english: string): Names | undefined {
  // The pattern is anchored at both ends, so "2nd Street" matches, while "North 2nd Street" and
  // "2nd Street Bridge" don't. The first element, the whole match, is skipped. Without a match
  // exec gives null, and the empty array in its place leaves number and kind undefined. The number
  // remains text and is put into the names as it was written.
  const [, number, kind] = /^(\d+)(?:st|nd|rd|th) (Street|Avenue)$/.exec(english) ?? [];
  if (!number) return undefined;
  // The pattern lets only two kinds through, so whatever isn't a street is an avenue. They need
  // separate texts because the Russian ending follows the gender of the noun. "4th Street" gives
  // "4-я улица", "кӯчаи 4-ум", "4-koʻcha" and "Calle 4"; "4th Avenue" gives "4-й проспект",
  // "хиёбони 4-ум", "4-shoh koʻcha" and "Avenida 4".
  return kind === 'Street'
    ? [`${number}-я улица`, `кӯчаи ${number}-ум`, `${number}-koʻcha`, `Calle ${number}`]
    : [`${number}-й проспект`, `хиёбони ${number}-ум`, `${number}-shoh koʻcha`, `Avenida ${number}`];
}
