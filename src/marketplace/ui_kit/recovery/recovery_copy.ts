import type { AppLanguage } from '../../../localisation/languages';
import { READBACK_UNSUPPORTED } from '../../runtime/settlement/families';
import { copyTable } from '../copy/copy_table';
import { kitText } from '../copy/kit_text';

export type RecoveryKind = 'auth' | 'privacy' | 'business' | 'revision' | 'unknown' | 'read' | 'connection';

export const recoveryCopy = copyTable({
  notUpdated: [
    'Could not update details.',
    'Не удалось обновить данные.',
    'Маълумот нав нашуд.',
    'No se pudieron actualizar los datos.',
    'Ma’lumotlarni yangilab bo‘lmadi.',
  ],
  lastShown: [
    'Showing the last update.',
    'Показаны последние данные.',
    'Маълумоти охирин нишон дода шудааст.',
    'Se muestra la última actualización. Los cambios no están disponibles por ahora.',
    'Oxirgi ma’lumotlar ko‘rsatilmoqda. O‘zgartirishlar vaqtincha mavjud emas.',
  ],
  lastUpdate: ['Last update', 'Последнее обновление', 'Навсозии охирин', 'Última actualización', 'Oxirgi yangilanish'],
  retry: ['Retry', 'Повторить', 'Такрор', 'Reintentar', 'Qayta urinish'],
  signIn: [
    'Sign in again to see your data.',
    'Войдите снова, чтобы увидеть свои данные.',
    'Барои дидани маълумоти худ аз нав ворид шавед.',
    'Inicia sesión de nuevo para ver tus datos.',
    'Ma’lumotlaringizni ko‘rish uchun qayta kiring.',
  ],
  noAccess: [
    'These details are not accessible.',
    'Эти данные недоступны.',
    'Ин маълумот дастрас нест.',
    'No tienes acceso a estos datos.',
    'Bu ma’lumotlarni ko‘rishga ruxsat yo‘q.',
  ],
  changed: [
    'Details changed. Get current data before acting.',
    'Данные изменились. Обновите их, прежде чем продолжить.',
    'Маълумот тағйир ёфт. Пеш аз идома онро нав кунед.',
    'Los datos cambiaron. Actualízalos antes de continuar.',
    'Ma’lumotlar o‘zgardi. Davom etishdan oldin ularni yangilang.',
  ],
  notAllowed: [
    'The conditions for this action are not met.',
    'Условия для этого действия не выполнены.',
    'Шартҳои ин амал иҷро нашудаанд.',
    'No se cumplen las condiciones para esta acción.',
    'Bu amal uchun shartlar bajarilmagan.',
  ],
  unconfirmed: [
    'The action result is not confirmed yet. Check it before retrying.',
    'Результат действия ещё не подтверждён. Проверьте его перед повтором.',
    'Натиҷаи амал ҳанӯз тасдиқ нашудааст. Пеш аз такрор онро санҷед.',
    'El resultado de la acción aún no está confirmado. Revísalo antes de reintentar.',
    'Amal natijasi hali tasdiqlanmagan. Qayta urinishdan oldin uni tekshiring.',
  ],
  nothingOnPage: [
    'No orders of this type on this page. Check other pages.',
    'На этой странице таких заказов нет. Посмотрите другие страницы.',
    'Дар ин саҳифа чунин фармоиш нест. Саҳифаҳои дигарро бинед.',
    'No hay pedidos de este tipo en esta página. Revisa otras páginas.',
    'Bu sahifada bunday buyurtmalar yo‘q. Boshqa sahifalarni ko‘ring.',
  ],
  newPurchases: [
    'Availability for new purchases',
    'Доступность для новых покупок',
    'Дастрасӣ барои харидҳои нав',
    'Disponibilidad para nuevas compras',
    'Yangi xaridlar uchun mavjudlik',
  ],
  agreedRemain: [
    'Agreed items remain in the order.',
    'Согласованные товары остаются в заказе.',
    'Молҳои мувофиқашуда дар фармоиш мемонанд.',
    'Los productos acordados siguen en el pedido.',
    'Kelishilgan tovarlar buyurtmada qoladi.',
  ],
  verifyPhone: [
    'Verify the working phone in your profile.',
    'Подтвердите рабочий телефон в профиле.',
    'Телефони кориро дар профил тасдиқ кунед.',
    'Verifica el teléfono de trabajo en tu perfil.',
    'Profilda ish telefonini tasdiqlang.',
  ],
  sellerClosed: [
    'The seller cannot accept new purchases yet.',
    'Продавец пока не может принимать новые покупки.',
    'Фурӯшанда ҳоло харидҳои навро қабул карда наметавонад.',
    'El vendedor aún no puede aceptar nuevas compras.',
    'Sotuvchi hozircha yangi xaridlarni qabul qila olmaydi.',
  ],
  expired: [
    'The offer has expired.',
    'Срок предложения истёк.',
    'Муҳлати пешниҳод гузашт.',
    'La oferta venció.',
    'Taklif muddati tugagan.',
  ],
  soldOut: [
    'The item is sold out.',
    'Товар закончился.',
    'Мол тамом шуд.',
    'El producto está agotado.',
    'Tovar tugagan.',
  ],
  noDetails: [
    'Order details are not available yet.',
    'Данные заказа пока недоступны.',
    'Тафсилоти фармоиш ҳоло дастрас нест.',
    'Los detalles del pedido aún no están disponibles.',
    'Buyurtma tafsilotlari hozircha mavjud emas.',
  ],
  someUnavailable: [
    'Some offers are currently unavailable for new purchases.',
    'Некоторые предложения сейчас недоступны для новых покупок.',
    'Баъзе пешниҳодҳо ҳоло барои хариди нав дастрас нестанд.',
    'Algunas ofertas no están disponibles para nuevas compras por ahora.',
    'Ayrim takliflar hozir yangi xaridlar uchun mavjud emas.',
  ],
});

const TEXT_OF_KIND = {
  connection: 'notUpdated',
  read: 'notUpdated',
  auth: 'signIn',
  privacy: 'noAccess',
  revision: 'changed',
  business: 'notAllowed',
  unknown: 'unconfirmed',
} as const;

export const recoveryText = recoveryCopy;

export const recoveryMessage = (kind: RecoveryKind, language: AppLanguage): string =>
  recoveryText(language, TEXT_OF_KIND[kind]);

/** What a check said of a write that it didn't settle. Where nobody was asked, the person has to look for themselves. */
export const absenceText = (verdict: string, language: AppLanguage): string =>
  kitText(language, verdict !== READBACK_UNSUPPORTED ? 'noRecord' : 'closeWaitWarning');

export const absentOriginalText = (language: AppLanguage): string => kitText(language, 'closeWait');
