export { MyReservationsScreen as default } from '../../account/reservations/reservations_screen';
