/*
 * Turns the kind of a map feature into a word in the reader's language and offers the list of
 * known kinds. Both come from one table, so a kind added there gets its name and its place in the
 * list together.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import { findText, type TupleTable } from '../../../texts/language_tuple';
import { marketMapText } from './market_map_text';

/**
 * Each row holds the same languages in the same order: English, Russian, Tajik, Spanish, Uzbek.
 * `findText` picks from it by language, so a swapped entry would show the wrong language without
 * an error.
 */
const kinds: TupleTable = {
  MARKET_BOUNDARY: ['Boundary', 'Граница', 'Сарҳад', 'Límite', 'Chegara'],
  BUILDING: ['Building', 'Здание', 'Бино', 'Edificio', 'Bino'],
  HALL: ['Hall', 'Павильон', 'Толор', 'Pabellón', 'Pavilyon'],
  OPEN_AREA: ['Open area', 'Открытая площадка', 'Майдони кушод', 'Área abierta', 'Ochiq maydon'],
  FLOOR: ['Floor', 'Этаж', 'Ошёна', 'Piso', 'Qavat'],
  SECTOR: ['Sector', 'Сектор', 'Бахш', 'Sector', 'Sektor'],
  ROW: ['Row', 'Ряд', 'Қатор', 'Pasillo', 'Qator'],
  TRADING_POINT: ['Trading point', 'Торговая точка', 'Нуқтаи савдо', 'Punto de venta', 'Savdo nuqtasi'],
  ENTRANCE: ['Entrance', 'Вход', 'Даромадгоҳ', 'Entrada', 'Kirish'],
  PARKING_ZONE: ['Parking', 'Парковка', 'Таваққуфгоҳ', 'Estacionamiento', 'Avtoturargoh'],
  LOADING_ZONE: ['Loading', 'Погрузка', 'Боркунӣ', 'Zona de carga', 'Yuklash joyi'],
  WAITING_ZONE: ['Waiting zone', 'Зона ожидания', 'Ҷойи интизорӣ', 'Zona de espera', 'Kutish joyi'],
  HANDOFF_ZONE: ['Handoff zone', 'Зона передачи', 'Ҷойи супоридан', 'Zona de entrega', 'Topshirish joyi'],
  STAIRS: ['Stairs', 'Лестница', 'Зина', 'Escaleras', 'Zina'],
  RAMP: ['Ramp', 'Пандус', 'Пандус', 'Rampa', 'Pandus'],
  ELEVATOR: ['Elevator', 'Лифт', 'Лифт', 'Elevador', 'Lift'],
  TOILET: ['Toilet', 'Туалет', 'Ҳоҷатхона', 'Baño', 'Hojatxona'],
  CAFE: ['Cafe', 'Кафе', 'Қаҳвахона', 'Cafetería', 'Kafe'],
  ADMINISTRATION: ['Administration', 'Администрация', 'Маъмурият', 'Administración', 'Ma’muriyat'],
  SCALES: ['Scales', 'Весы', 'Тарозу', 'Báscula', 'Tarozi'],
  CART_STATION: ['Carts', 'Тележки', 'Аробаҳо', 'Carritos', 'Aravalar'],
  LANDMARK: ['Landmark', 'Ориентир', 'Нишона', 'Punto de referencia', 'Mo‘ljal'],
  PATH: ['Path', 'Проход', 'Гузаргоҳ', 'Camino', 'Yo‘lak'],
};

/**
 * Keeps the order of the table, so moving a row also moves the kind in this list.
 */
export const MARKET_MAP_KINDS = Object.keys(kinds);

/**
 * A kind that the table lacks gets the general text for unknown things, so a new kind from the
 * server does not leave a blank.
 */
export const marketMapKind = (language: AppLanguage, kind: string): string =>
  findText(kinds, kind, language) ?? marketMapText(language, 'unknown');
