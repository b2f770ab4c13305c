import { copyTable } from '../../ui_kit/copy/copy_table';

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
  more: ['More people', 'Ещё участники', 'Иштирокчиёни дигар', 'Más personas', 'Yana ishtirokchilar'],
  SELLER: ['Seller', 'Продавец', 'Фурӯшанда', 'Vendedor', 'Sotuvchi'],
  STAFF: ['Staff', 'Сотрудник', 'Корманд', 'Empleado', 'Xodim'],
  COURIER: ['Courier', 'Курьер', 'Курйер', 'Repartidor', 'Kuryer'],
  ZEMRA: ['Kelvo Boy', 'Kelvo Boy', 'Kelvo Boy', 'Kelvo Boy', 'Kelvo Boy'],
});
