import type { AppLanguage } from '../../../localisation/languages';
import { copyTable } from '../../ui_kit/copy/copy_table';

export const buyerHomeText = copyTable({
  countryAndCity: ['Country and city', 'Страна и город', 'Кишвар ва шаҳр', 'País y ciudad', 'Mamlakat va shahar'],
  cartSaved: ['Cart saved', 'Корзина сохранена', 'Сабад нигоҳ дошта шуд', 'Canasta guardada', 'Savat saqlandi'],
  staysSaved: [
    'Your cart and orders will remain saved.',
    'Корзина и заказы сохранятся.',
    'Сабад ва фармоишҳои шумо нигоҳ дошта мешаванд.',
    'Tu canasta y tus pedidos quedarán guardados.',
    'Savatingiz va buyurtmalaringiz saqlanib qoladi.',
  ],
  continueShopping: [
    'Continue shopping',
    'Продолжить покупки',
    'Идомаи харид',
    'Seguir comprando',
    'Xaridni davom ettirish',
  ],
  arrivals: ['New arrivals', 'Новые поступления', 'Молҳои нав', 'Novedades', 'Yangi kelganlar'],
  observed: ['Market collection', 'Сборка на рынке', 'Ҷамъоварӣ дар бозор', 'Compra en el mercado', 'Bozorda yig‘ish'],
});

export const locationChoiceCopy = copyTable({
  heading: ['Where are you?', 'Где вы находитесь?', 'Шумо дар куҷоед?', '¿Dónde estás?', 'Qayerdasiz?'],
  help: [
    'Choose a country and city to see available places.',
    'Выберите страну и город, чтобы увидеть доступные места.',
    'Барои дидани ҷойҳои дастрас кишвар ва шаҳрро интихоб кунед.',
    'Elige un país y una ciudad para ver los lugares disponibles.',
    'Mavjud joylarni ko‘rish uchun mamlakat va shaharni tanlang.',
  ],
  location: ['Use location', 'По местоположению', 'Аз рӯи ҷойгиршавӣ', 'Usar ubicación', 'Joylashuv bo‘yicha'],
  useLocation: [
    'Use the current location',
    'Использовать текущее место',
    'Истифодаи ҷойи ҳозира',
    'Usar la ubicación actual',
    'Joriy joylashuvdan foydalanish',
  ],
  continue: ['Continue', 'Продолжить', 'Идома', 'Continuar', 'Davom etish'],
  noLocation: [
    'Current location is not confirmed yet. Choose a country and city manually.',
    'Местоположение пока не подтверждено. Выберите страну и город вручную.',
    'Ҷойгиршавӣ ҳанӯз тасдиқ нашудааст. Кишвар ва шаҳрро дастӣ интихоб кунед.',
    'La ubicación aún no está confirmada. Elige el país y la ciudad manualmente.',
    'Joylashuv hali tasdiqlanmagan. Mamlakat va shaharni qo‘lda tanlang.',
  ],
});

export const citySelectionCopy = copyTable({
  country: ['Country', 'Страна', 'Кишвар', 'País', 'Mamlakat'],
  city: ['City', 'Город', 'Шаҳр', 'Ciudad', 'Shahar'],
  findCity: ['Find a city', 'Найти город', 'Ёфтани шаҳр', 'Buscar una ciudad', 'Shaharni topish'],
  selected: ['Selected', 'Выбрано', 'Интихоб шуд', 'Seleccionado', 'Tanlangan'],
  noCities: [
    'No cities found',
    'Города не найдены',
    'Шаҳр ёфт нашуд',
    'No se encontraron ciudades',
    'Shahar topilmadi',
  ],
});

export function buyerCitySelectionAction(language: AppLanguage, city: string | null): string {
  if (!city) return locationChoiceCopy(language, 'continue');
  const ru = `Выбрать ${city === 'Москва' ? 'Москву' : city}`;
  return { en: `Choose ${city}`, ru, tg: `Интихоби ${city}`, 'es-419': `Elegir ${city}`, uz: `${city}ni tanlash` }[
    language
  ];
}
