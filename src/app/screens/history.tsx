export { PassengerHistoryScreen as default } from '../../post_ride/history/history_screen';
