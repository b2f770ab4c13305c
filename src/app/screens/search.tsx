export { SearchScreen as default } from '../../ride_request/search/search_screen';
