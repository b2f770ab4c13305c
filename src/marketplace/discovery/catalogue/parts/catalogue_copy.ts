/*
 * Holds the catalogue's wording in five languages: two tables looked up by language and key, and a
 * title built around a city's name. Each entry lists its texts in the same order: English,
 * Russian, Tajik, Spanish, Uzbek. The position alone tells the language, so a new entry must keep
 * that order or a text turns up under the wrong language.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import { textIn } from '../../../texts/language_tuple';
import { copyTable } from '../../../ui_kit/copy/copy_table';

export const cataloguePresentationText = copyTable({
  market: ['Market products', 'Товары рынка', 'Молҳои бозор', 'Productos del mercado', 'Bozor tovarlari'],
  shop: ['Shop products', 'Товары магазина', 'Молҳои мағоза', 'Productos de la tienda', 'Do‘kon tovarlari'],
  branch: ['Branch products', 'Товары филиала', 'Молҳои филиал', 'Productos de la sucursal', 'Filial tovarlari'],
  chooseShop: ['Choose a shop', 'Выберите магазин', 'Мағозаро интихоб кунед', 'Elige una tienda', 'Do‘konni tanlang'],
  newArrivals: ['New arrivals', 'Новые поступления', 'Воридоти нав', 'Recién llegados', 'Yangi kelganlar'],
  new: ['New', 'Новое', 'Нав', 'Nuevo', 'Yangi'],
  arrivals: ['Arrivals', 'Поступления', 'Воридот', 'Llegadas', 'Kelganlar'],
  newInOrva: ['New in ORVA', 'Новое в ORVA', 'Нав дар ORVA', 'Nuevo en ORVA', 'ORVA’da yangi'],
  arrived: ['Arrived at the point', 'Поступило на точку', 'Ба нуқта расид', 'Llegó al punto', 'Nuqtaga keldi'],
  separateSeller: [
    'Separate seller',
    'Отдельный продавец',
    'Фурӯшандаи алоҳида',
    'Vendedor independiente',
    'Alohida sotuvchi',
  ],
  inCollection: ['In this collection', 'В этой подборке', 'Дар ин маҷмӯа', 'En esta selección', 'Shu to‘plamda'],
  observed: ['Observed finds', 'Находки с рынка', 'Бозёфтҳои бозор', 'Hallazgos observados', 'Kuzatilgan topilmalar'],
});

/**
 * These stand in for a fact the record lacks: preparation for a supermarket without a preparation
 * mode, geometry for a seller with neither position nor geometry.
 */
export const catalogueUnknownText = copyTable({
  preparation: [
    'Preparation method is being confirmed.',
    'Способ подготовки уточняется.',
    'Тарзи омодасозӣ аниқ карда мешавад.',
    'Se está confirmando el método de preparación.',
    'Tayyorlash usuli aniqlanmoqda.',
  ],
  geometry: [
    'The shop location is being confirmed.',
    'Расположение магазина уточняется.',
    'Ҷойгиршавии мағоза аниқ карда мешавад.',
    'Se está confirmando la ubicación de la tienda.',
    'Do‘kon joylashuvi aniqlanmoqda.',
  ],
});

/**
 * Russian changes a city's ending after "в", so only Москва gets a full phrase and other names
 * stay unchanged after a dot: Казань gives "Товары · Казань". The test is on the Russian spelling,
 * so "Moscow" takes the dotted form too.
 */
export const buyerCatalogueCityTitle = (language: AppLanguage, city: string): string =>
  textIn(
    [
      `Products in ${city}`,
      city === 'Москва' ? 'Товары в Москве' : `Товары · ${city}`,
      `Молҳо дар ${city}`,
      `Productos en ${city}`,
      `${city} tovarlari`,
    ],
    language,
  );
