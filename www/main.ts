import 'zqs/theme/brevin.css';
