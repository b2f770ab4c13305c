/*
 * Words the panel of assigned people in five languages, each row in the order English, Russian,
 * Tajik, Spanish, Uzbek. The upper-case rows are looked up by the role in the server's answer, so
 * their names must match those values exactly.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * The screen appends the display name to `portrait` after a space, so each variant must read well
 * with the name last. `pending` serves several gaps: an unknown role, a missing name or portrait
 * on a card, and an empty or unread page. Its wording therefore has to stay general.
 */
export const orderPeopleText = copyTable({
  title: [
    'Assigned working people',
    'Кто работает с заказом',
    'Кормандони таъиншуда',
    'Personas asignadas',
    'Tayinlangan xodimlar',
  ],
  portrait: ['Working portrait of', 'Рабочее фото:', 'Акси кории', 'Foto de trabajo de', 'Ish rasmi:'],
  pending: [
    'Assignment or current review is pending.',
    'Ожидается назначение или проверка.',
    'Таъин ё баррасӣ дар интизорӣ аст.',
    'Falta la asignación o la revisión.',
    'Tayinlash yoki tekshiruv kutilmoqda.',
  ],
  help: [
    'Working portraits help you identify the assigned person. They do not automatically match faces.',
    'Рабочие фото помогают узнать назначенного человека. Лица автоматически не сверяются.',
    'Аксҳои корӣ барои шинохтани шахси таъиншуда ёрӣ мерасонанд. Чеҳраҳо худкор муқоиса намешаванд.',
    'Las fotos de trabajo te ayudan a reconocer a la persona asignada. No comparan rostros automáticamente.',
    'Ish rasmlari tayinlangan odamni tanishga yordam beradi. Yuzlar avtomatik solishtirilmaydi.',
  ],
  refresh: [
    'Refresh people',
    'Обновить участников',
    'Нав кардани иштирокчиён',
    'Actualizar personas',
    'Ishtirokchilarni yangilash',
  ],
  more: ['More people', 'Ещё участники', 'Иштирокчиёни дигар', 'Más personas', 'Yana ishtirokchilar'],
  asof: [
    'Server data at',
    'Данные сервера на',
    'Маълумоти сервер дар',
    'Datos del servidor a las',
    'Server ma’lumoti vaqti',
  ],
  unavailable: [
    'Current data unavailable. Refresh before meeting.',
    'Нет свежих данных. Обновите их перед встречей.',
    'Маълумоти нав нест. Пеш аз вохӯрӣ нав кунед.',
    'No hay datos actuales. Actualiza antes del encuentro.',
    'Yangi ma’lumot yo‘q. Uchrashuvdan oldin yangilang.',
  ],
  SELLER: ['Seller', 'Продавец', 'Фурӯшанда', 'Vendedor', 'Sotuvchi'],
  STAFF: ['Staff', 'Сотрудник', 'Корманд', 'Empleado', 'Xodim'],
  COURIER: ['Courier', 'Курьер', 'Курйер', 'Repartidor', 'Kuryer'],
  ZEMRA: ['Kelvo Boy', 'Kelvo Boy', 'Kelvo Boy', 'Kelvo Boy', 'Kelvo Boy'],
});
