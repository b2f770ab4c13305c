/*
 * Holds the wording for choosing and confirming a buyer's location, from finding it automatically
 * to entering it by hand.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * The texts of an entry stand in the order English, Russian, Tajik, Spanish, Uzbek. Position alone
 * tells the language, so a text that is added or moved out of order would be shown to readers of
 * another one.
 */
export const buyerLocationText = copyTable({
  chooseCountry: [
    'Choose a country',
    'Выберите страну',
    'Кишварро интихоб кунед',
    'Elige un país',
    'Mamlakatni tanlang',
  ],
  title: ['Your location', 'Ваше местоположение', 'Ҷойгиршавии шумо', 'Tu ubicación', 'Joylashuvingiz'],
  locating: [
    'Finding your location…',
    'Определяем, где вы находитесь…',
    'Ҷойи шуморо муайян мекунем…',
    'Buscando tu ubicación…',
    'Joylashuvingiz aniqlanmoqda…',
  ],
  use: ['Use these details', 'Взять эти данные', 'Ҳамин маълумот', 'Usar estos datos', 'Shu ma’lumotni tanlash'],
  retry: ['Check again', 'Проверить снова', 'Аз нав санҷидан', 'Verificar de nuevo', 'Qayta tekshirish'],
  manual: [
    'You can enter your location manually.',
    'Местоположение можно указать вручную.',
    'Ҷойгиршавиро дастӣ нишон додан мумкин аст.',
    'Puedes indicar tu ubicación manualmente.',
    'Joylashuvni qo‘lda kiritish mumkin.',
  ],
  partial: [
    'Check the address and confirm the place on the map.',
    'Проверьте адрес и подтвердите место на карте.',
    'Суроғаро санҷед ва ҷойро дар харита тасдиқ кунед.',
    'Revisa la dirección y confirma el lugar en el mapa.',
    'Manzilni tekshiring va joyni xaritada tasdiqlang.',
  ],
});
