/*
 * Holds the texts about places in five languages and builds the heading over a list of places.
 * Both tables go through `copyTable`, which gives a function that is called with a language and a
 * key, while the mall label and the heading read their tuples directly. Each tuple keeps the order
 * English, Russian, Tajik, Spanish, Uzbek.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { textIn } from '../../texts/language_tuple';
import { copyTable } from '../../ui_kit/copy/copy_table';

export const placeText = copyTable({
  shop: ['Places to shop', 'Где купить', 'Ҷойҳои харид', 'Lugares para comprar', 'Xarid joylari'],
  markets: ['Markets', 'Рынки', 'Бозорҳо', 'Mercados', 'Bozorlar'],
  stores: ['Stores', 'Магазины', 'Мағозаҳо', 'Tiendas', 'Do‘konlar'],
  malls: ['Malls', 'ТЦ', 'Марказҳо', 'Centros comerciales', 'Markazlar'],
  catalogue: ['Catalogue', 'Каталог', 'Каталог', 'Catálogo', 'Katalog'],
  search: [
    'Search places or districts',
    'Поиск мест или районов',
    'Ҷустуҷӯи ҷой ё ноҳия',
    'Buscar lugares o zonas',
    'Joy yoki tuman qidirish',
  ],
  inCity: [
    'Places in this city',
    'Места в этом городе',
    'Ҷойҳои ин шаҳр',
    'Lugares en esta ciudad',
    'Shu shahardagi joylar',
  ],
  noHours: [
    'Hours unavailable',
    'Часы работы неизвестны',
    'Вақти корӣ маълум нест',
    'Horario no disponible',
    'Ish vaqti noma’lum',
  ],
  photoSource: ['Photo source', 'Источник фото', 'Манбаи акс', 'Fuente de la foto', 'Rasm manbasi'],
  showMap: ['Show map', 'Показать карту', 'Нишон додани харита', 'Mostrar mapa', 'Xaritani ko‘rsatish'],
  filters: ['Filters', 'Фильтры', 'Филтрҳо', 'Filtros', 'Filtrlar'],
});

/**
 * A table of its own, so its keys work only with this function: the shortcut tiles take
 * `supermarkets` from here, but `markets` and `stores` from `placeText`.
 */
export const placeRefineText = copyTable({
  mallUnavailable: [
    'Shopping centres are not yet supported in this city directory.',
    'В справочнике этого города пока нет торговых центров.',
    'Дар феҳристи ин шаҳр ҳоло марказҳои савдо нестанд.',
    'El directorio de esta ciudad aún no incluye centros comerciales.',
    'Bu shahar ro‘yxatida hozircha savdo markazlari yo‘q.',
  ],
  supermarkets: ['Supermarkets', 'Супермаркеты', 'Супермаркетҳо', 'Supermercados', 'Supermarketlar'],
  details: ['Place details', 'О месте', 'Дар бораи ҷой', 'Detalles del lugar', 'Joy haqida'],
  add: ['Add to basket', 'В корзину', 'Ба сабад', 'Agregar a la canasta', 'Savatga qo‘shish'],
  ordinaryStores: ['Other shops', 'Другие магазины', 'Мағозаҳои дигар', 'Otras tiendas', 'Boshqa do‘konlar'],
});

/**
 * The long form of the label: 'Торговые центры' here, where `malls` in `placeText` has the short
 * 'ТЦ'.
 */
export const mallLabel = (language: AppLanguage): string =>
  textIn(
    ['Shopping centres', 'Торговые центры', 'Марказҳои савдо', 'Centros comerciales', 'Savdo markazlari'],
    language,
  );

/**
 * A missing city and an empty name both lead to the general heading, so no lead-in is left hanging
 * without a name.
 */
export function buyerPlacesHeading(language: AppLanguage, city?: string | null): string {
  if (!city) return placeText(language, 'inCity');
  // After «в» a Russian name changes its ending: Москва becomes Москве. Only this name is written
  // out; Казань gives 'Места · Казань', where the dot lets the name stay as it is.
  if (language === 'ru' && city === 'Москва') return 'Места в Москве';
  // The name is joined straight on, so each lead-in must end in its own space: in Spanish, Lima
  // gives 'Lugares en Lima'.
  return textIn(['Places in ', 'Места · ', 'Ҷойҳо дар ', 'Lugares en ', 'Joylar: '], language) + city;
}
