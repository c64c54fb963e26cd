// What the process does with memory it no longer uses. Where the system's own allocator leaves no choice, nothing.
#pragma once

// Software drawing gives large blocks back and takes them again in every frame; keeping them halves its time.
void keep_unused_memory();
// Gives back at once what is kept. Takes long: only where nobody would see a pause.
void give_back_unused_memory();
