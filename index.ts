import { registerRootComponent } from 'expo';
import { z } from 'zod';
import { App } from './src/app/app';

// Else zod writes a parser for each schema as text, which Hermes would have to compile on the phone.
z.config({ jitless: true });

registerRootComponent(App);
