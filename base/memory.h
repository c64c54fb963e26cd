// What the process does with memory it no longer uses, or takes without using it. Where the system's own allocator
// leaves no choice, nothing.
#pragma once

// Software drawing gives large blocks back and takes them again in every frame; keeping them halves its time.
void keep_unused_memory();
// Has the system find so much, on a thread of its own, for what will be taken soon: a megabyte can take it five milliseconds.
void fetch_memory(int mb);
// Gives back what is kept, once the process has grown by so much since that was last done. It takes ten milliseconds,
// and what is needed again a moment later has to be fetched anew.
void give_back_unused_memory(int grown_mb = 0);
int memory_mb();  // what the process fills; 0 where the system does not tell

// While one of these lives, large blocks are pages that were never written, and cost nothing until they are. For what
// takes far more than it fills and keeps it for long. To begin and to end take a tenth of a millisecond.
class FreshPages {
public:
    FreshPages();
    ~FreshPages();
    FreshPages(const FreshPages&) = delete;
    FreshPages& operator=(const FreshPages&) = delete;
};
