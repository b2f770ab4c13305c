/*
 * Holds the staff section's texts, each given in the order English, Russian, Tajik, Spanish,
 * Uzbek, which has to stay the same for all entries.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

export const staffCopy = copyTable({
  nobody: [
    'No employees have been added yet.',
    'Сотрудники пока не добавлены.',
    'Ҳоло ягон корманд илова нашудааст.',
    'Aún no se han agregado empleados.',
    'Hali xodimlar qo‘shilmagan.',
  ],
  invited: [
    'Invitation sent.',
    'Приглашение отправлено.',
    'Даъватнома фиристода шуд.',
    'Invitación enviada.',
    'Taklif yuborildi.',
  ],
  saveAccess: ['Save access', 'Сохранить доступ', 'Сабти дастрасӣ', 'Guardar acceso', 'Ruxsatlarni saqlash'],
});
